#include "engine/render/model.h"
#include "engine/scene/scene_object.h"

namespace {

/// Sets the colours and the width of a body. Its models must have "skin", "top" or "trousers" as their colour.
struct Outfit final : Component {
    DERIVED_FIELDS(Outfit, Component, skin, top, trousers, glow, bulk)

    void OnLinked() override {
        for (Model* piece : GetObject().GetAllInChildren<Model>(true))
            if (piece->paint == "skin") Dress(*piece, skin);
            else if (piece->paint == "top") Dress(*piece, top);
            else if (piece->paint == "trousers") Dress(*piece, trousers);
    }

    void Dress(Model& piece, const std::string& color) const {
        piece.paint = color;
        piece.glow = glow;
        if (piece.GetObject().Name() != "Head") piece.size = {bulk, 1, bulk};
    }

    std::string skin, top, trousers;
    float glow = 0, bulk = 1;
};
REGISTER_COMPONENT(Outfit)

} // namespace
