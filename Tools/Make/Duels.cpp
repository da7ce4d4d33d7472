// Makes the runs that ship with the game from the rivals that tool_rivals recorded ("Assets/Duels"): a run file for
// each, and an index of their headers.
//
//     make_duels FOLDER       writes FOLDER/DuelsIndex.txt and FOLDER/Duels/…

#include <cstdio>
#include <filesystem>
#include <map>

#include "Engine/DateTime.h"
#include "Engine/Files.h"
#include "Engine/Resources.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/Names.h"

using namespace vantorel;

// A replay finds the blocks of its city by their numbers.
static int Blocks(int seed) {
    R::Seed(seed);
    City city(Duel::Def(seed, true));
    city.Generate();
    City::ColumnMap columns;
    std::size_t sum = 0;
    for (int i = 0; i < city.def.arena; i++) {
        const std::shared_ptr<CityTile> tile = city.MakeTile(city.ArenaTx0() + i, 0);
        std::vector<Chunk*> blocks;
        City::SplitBuildings(tile->buildings, City::SplitCap, columns, blocks);
        sum += blocks.size();
    }
    return static_cast<int>(sum);
}

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "usage: make_duels FOLDER\n"), 2;
    const std::filesystem::path folder = arguments[1];
    std::string index = "# name, then the run's header\n";
    std::map<int, int> others;  // of a city, so far: each run is somebody else's
    for (const std::string& rival : Resources::In("Duels")) {
        if (!rival.ends_with(".replay")) continue;
        const RunRead read = RunPack::ReadReplay(Resources::Data(rival).value_or(Bytes()));
        if (!read) return std::fprintf(stderr, "%s: %s\n", rival.c_str(), read.failure.c_str()), 1;
        DuelRec& run = *read.run;
        if (const int blocks = Blocks(run.seed); blocks != run.chunkCount) {
            std::fprintf(stderr, "%s was recorded among %d blocks, and its city has %d: record it anew (tool_rivals)\n",
                         rival.c_str(), run.chunkCount, blocks);
            return 1;
        }
        const int nth = others[run.seed]++;
        run.name = Names::Of(run.seed + 1'000'003 * nth);
        run.when = DateTime::Of(2026, 10, 1).ticks + run.seed + nth;
        const std::string name = std::filesystem::path(rival).stem().string() + ".vdr";
        if (!Files::Write(folder / "Duels" / name, run.Write())) return 1;
        index += run.IndexLine(name) + "\n";
    }
    return Files::Write(folder / "DuelsIndex.txt", index) ? 0 : 1;
}
