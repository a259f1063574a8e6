// The canvas of a match, for code that places things on it, and its crosshair.

#include "engine/canvas/canvas.h"
#include "engine/container/named_services.h"
#include "engine/scene/camera.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

namespace {

struct UiCameraHolder final : Implements<IUiCameraHolder> {
    explicit UiCameraHolder(Camera& camera) : camera_(&camera) {}
    Camera* GetCamera() const override { return camera_.Get(); }

    Ref<Camera> camera_;
};
REGISTER_SERVICE(UiCameraHolder)

struct CanvasHolder final : Implements<ICanvasHolder> {
    explicit CanvasHolder(Canvas& canvas) : canvas_(&canvas) {}
    // Without a canvas the rectangle is empty.
    Rect GetRect() const override { return canvas_ ? canvas_->Rectangle().Rect() : Rect(); }
    // Screen coordinates serve as the position unchanged, with z set to 0.
    Vector3 GetPositionFromScreenPosition(const Vector2& screenPosition) const override {
        return {screenPosition.x, screenPosition.y, 0};
    }
    // `localPoint` is written only on success; without a canvas or a local point the caller's
    // value stays.
    bool ScreenPointToLocalPointInRectangle(const Vector2& screenPoint, Vector2& localPoint) const override {
        auto local = canvas_ ? canvas_->Rectangle().FromScreen(screenPoint) : std::nullopt;
        if (local) localPoint = *local;
        return local.has_value();
    }

    Ref<Canvas> canvas_;
};
REGISTER_SERVICE(CanvasHolder)

/// Crosshair positions are in pixels from the middle of the screen.
struct CrosshairService final : Implements<ICrosshairService> {
    // Needs all of it at once: a player with a target, and a weapon of the type `Range` in the
    // hands. Both pointers can be null, so each is tested before use.
    bool CanFocusCrosshair() override {
        const GameEntity *player = game_.playerEntity(), *item = ThingInHands(game_);
        return player && player->hasTarget() && item && item->hasWeapon() &&
               item->weapon().attackType == EWeaponAttackType::Range;
    }
    // Moves the origin to the middle by taking off half the screen: at 1920 × 1080 the point
    // (1200, 540) becomes (240, 0). Without a camera or a screen point the result is (0, 0), the
    // same as for a point in the middle.
    Vector2 GetCrosshairScreenPosition(const Vector3& worldPosition) override {
        Camera* camera = camera_.GetCamera();
        auto screen = camera ? camera->WorldToScreen(worldPosition) : std::nullopt;
        return screen ? Vector2{screen->x, screen->y} - camera->ScreenSize() / 2 : Vector2();
    }

    IPlayerCameraHolder& camera_ = Need();
    GameContext& game_ = Need();
};
REGISTER_MATCH_SERVICE(CrosshairService)

} // namespace
