/*
 * Writes pixels, which are stored from the bottom row upwards, as a PNG file.
 */
#include "engine/data/text.h"
#include "engine/display/images.h"

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

void SavePng(const Pixels& pixels, const std::filesystem::path& file) {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    // The file begins with the top row.
    int stride = pixels.width * 4;
    // The negative stride walks back from the last row: with 2 x 3 pixels, `top` is at byte 16 and
    // the next row at 8. Without pixels it is null, which throws below.
    const uint8_t* top =
        pixels.data.empty() ? nullptr : pixels.data.data()->data() + static_cast<ptrdiff_t>(pixels.height - 1) * stride;
    if (!top || !stbi_write_png(file.string().c_str(), pixels.width, pixels.height, 4, top, -stride))
        throw std::runtime_error(Format("Cannot write the picture {0}", file.string()));
}
