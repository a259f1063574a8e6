// The data that drawing needs: colours, images and meshes.
#pragma once

#include "engine/display/images.h"
#include "engine/display/mesh.h"

struct Art {
    explicit Art(Resources& resources) : palette(resources), images(resources, palette), meshes(resources, palette) {}

    Palette palette;
    Images images;
    Meshes meshes;
};
