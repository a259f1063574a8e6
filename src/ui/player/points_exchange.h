// Exchanges coins for survival points or perk points.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

// The parts that both exchange popups have in common. The empty subclasses give each controller a
// view type of its own.
class APointsConvertView : public UiView {
public:
    Ref<Text> textCoinsConverted, textPointsGiven;
    // `buttonClose` and `closeArea` do the same: they leave without an exchange.
    Ref<Button> buttonConvert, buttonClose, closeArea;
    DERIVED_FIELDS(APointsConvertView, UiView, (textCoinsConverted, Part()), (textPointsGiven, Part()),
                   (buttonConvert, Part()), (buttonClose, Part()), (closeArea, Part()))
};
class CoinsToSurvivalPointsConvertView final : public APointsConvertView {};
class CoinsToPerkPointsConvertView final : public APointsConvertView {};
