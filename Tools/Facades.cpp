// Paints the walls of every building family into three pictures to look at: tool_facades [FOLDER]
// A row a family in the order of `Fam`, a cell a variant, two storeys a cell.
#include <filesystem>
#include <iostream>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Families.h"
#include "Runtime/CityRender/FacadeAtlas.h"

using namespace vantorel;

int main(int argc, char** argv) {
    if (argc > 2 || (argc > 1 && *argv[1] == '-')) {
        std::cerr << "usage: tool_facades [FOLDER]\n";
        return 2;
    }
    std::filesystem::path folder = argc > 1 ? argv[1] : ".";
    R::Seed(1);
    FacadeAtlas atlas(Families::All);
    for (const TextureRef& texture : {atlas.Map, atlas.Emi, atlas.RM}) {
        Image image(texture->width, texture->height);
        image.pixels.assign(texture->Pixels().begin(), texture->Pixels().end());
        const std::filesystem::path file = folder / (texture->name + ".png");
        if (!Files::Write(file, image.Png())) return 1;
        std::cout << file.string() << "\n";
    }
}
