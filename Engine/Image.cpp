/*
 * Holds RGBA pictures and turns them from and into PNG and JPEG with libpng and libjpeg. Decode
 * picks the format by the first bytes of the file and hands on to DecodePng or ReadJpeg. Both
 * libraries count rows from the top while pixels begins at the bottom, so reading and writing turn
 * them over: by a negative stride for PNG, by the address of each row for JPEG. PNG faults arrive
 * as return values, JPEG faults as a jump through JpegFault.
 */
#include "Engine/Image.h"

#include <png.h>

#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <cstring>

// After <cstdio>, which it needs.
#include <jerror.h>
#include <jpeglib.h>

namespace vantorel {

static constexpr int MAX_SIDE = 16384;

Image::Image(int width, int height, Pixel fill) : width(width), height(height), pixels(size_t(width) * height * 4) {
    for (size_t i = 0; i < pixels.size(); i += 4) std::memcpy(&pixels[i], fill.data(), 4);
}

// x must lie in 0 to width - 1 and y in 0 to height - 1. In a picture 10 wide, (3, 2) begins at
// byte (2 * 10 + 3) * 4 = 92.
Image::Pixel Image::At(int x, int y) const {
    Pixel pixel;
    std::memcpy(pixel.data(), &pixels[(size_t(y) * width + x) * 4], 4);
    return pixel;
}

void Image::Set(int x, int y, Pixel pixel) { std::memcpy(&pixels[(size_t(y) * width + x) * 4], pixel.data(), 4); }

static std::optional<Image> DecodePng(ByteView file) {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    std::optional<Image> image;
    // Only the header has been read here, so the limit on the sides applies before memory for the
    // pixels is taken.
    if (png_image_begin_read_from_memory(&png, file.data(), file.size()) && png.width <= MAX_SIDE &&
        png.height <= MAX_SIDE) {
        png.format = PNG_FORMAT_RGBA;
        image.emplace(int(png.width), int(png.height));
        // A negative stride turns the rows over.
        if (!png_image_finish_read(&png, nullptr, image->pixels.data(), -int(png.width) * 4, nullptr)) image.reset();
    }
    // Releases what reading the header took when the picture is too large and
    // png_image_finish_read never runs.
    png_image_free(&png);
    return image;
}

Bytes Image::Png() const {
    png_image png = {};
    png.version = PNG_IMAGE_VERSION;
    png.width = width;
    png.height = height;
    png.format = PNG_FORMAT_RGBA;
    // Room for the largest file this picture can become. The call puts the true length into size,
    // and the buffer is cut to it; a fault gives an empty file.
    Bytes file(PNG_IMAGE_PNG_SIZE_MAX(png));
    png_alloc_size_t size = file.size();
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, pixels.data(), -width * 4, nullptr)) size = 0;
    file.resize(size);
    return file;
}

namespace {

// libjpeg reports a fatal fault by a function that must not return; it jumps back to where the work began.
struct JpegFault {
    // Must stay the first member: libjpeg hands back only a pointer to the manager, and Leave
    // casts that to the whole JpegFault.
    jpeg_error_mgr manager;
    std::jmp_buf back;

    static void Leave(j_common_ptr jpeg) { std::longjmp(reinterpret_cast<JpegFault*>(jpeg->err)->back, 1); }
    // Level -1 is a warning, 0 and above are traces. Warnings tell of damaged data and end the
    // work like errors; only surplus bytes before a marker are let through.
    static void Message(j_common_ptr jpeg, int level) {
        bool harmless = level >= 0 || jpeg->err->msg_code == JWRN_EXTRANEOUS_DATA;
        if (!harmless) Leave(jpeg);
    }
    jpeg_error_mgr* Manager() {
        jpeg_std_error(&manager);
        manager.error_exit = Leave;
        manager.emit_message = Message;
        return &manager;
    }
};

}  // namespace
static_assert(offsetof(JpegFault, manager) == 0);

// Only plain values live in this function, since the jump back runs no destructors.
static bool ReadJpeg(ByteView file, Image& image) {
    JpegFault fault;
    jpeg_decompress_struct jpeg;
    jpeg.err = fault.Manager();
    // Answers 0 at first. A fault in a later call comes back here with 1, and the decoder is
    // destroyed before giving up.
    if (setjmp(fault.back)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, TRUE);
    // Too large a picture takes the same way out as a fault, before the Image is allocated.
    if (jpeg.image_width > MAX_SIDE || jpeg.image_height > MAX_SIDE) JpegFault::Leave(j_common_ptr(&jpeg));
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    image = Image(int(jpeg.output_width), int(jpeg.output_height));
    while (jpeg.output_scanline < jpeg.output_height) {
        // The first scanline is the top row, which is stored last: of 100 rows, scanline 0 goes to
        // row 99.
        JSAMPROW row = &image.pixels[size_t(jpeg.output_height - 1 - jpeg.output_scanline) * jpeg.output_width * 4];
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    return true;
}

Bytes Image::Jpeg(int quality) const {
    JpegFault fault;
    jpeg_compress_struct jpeg;
    unsigned char* memory = nullptr;
    unsigned long size = 0;
    jpeg.err = fault.Manager();
    if (setjmp(fault.back)) {
        jpeg_destroy_compress(&jpeg);
        std::free(memory);
        return {};
    }
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &memory, &size);
    jpeg.image_width = width;
    jpeg.image_height = height;
    jpeg.input_components = 4;
    // The fourth byte is skipped by libjpeg, so the rows go in without a copy lacking alpha.
    jpeg.in_color_space = JCS_EXT_RGBX;
    // The defaults depend on the colour space set above, and the quality then replaces their
    // tables, so this order matters.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
        JSAMPROW row = const_cast<JSAMPROW>(&pixels[size_t(height - 1 - jpeg.next_scanline) * width * 4]);
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    // libjpeg allocated this memory and leaves it to the caller, so it is copied and then freed.
    Bytes file(memory, memory + size);
    std::free(memory);
    return file;
}

std::optional<Image> Image::Decode(ByteView file) {
    if (file.size() >= 8 && png_sig_cmp(file.data(), 0, 8) == 0) return DecodePng(file);
    if (file.size() >= 3 && file[0] == 0xff && file[1] == 0xd8 && file[2] == 0xff) {
        Image image;
        if (ReadJpeg(file, image)) return image;
    }
    return std::nullopt;
}

}  // namespace vantorel
