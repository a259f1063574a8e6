// Words that tie an enemy to its lair and let it turn up behind the player. No tree uses them yet; to give them to the
// designers, register them as the others are and name them in the installer of the game.
#pragma once

#include "enemies/ai_task_builder.h"

class Collider;
class GameContext;
class IRayCastProvider;
class IZombieSettingsBase;

class StayInLairZoneConditionBuilder final : public AInstantTaskBuilder {
public:
    StayInLairZoneConditionBuilder(GameContext& game, IZombieSettingsBase& settings)
        : game_(game), settings_(settings) {}
    std::string_view Name() const override { return "stay in lair zone"; }
    bool Run(GameEntity& enemy) override;

private:
    GameContext& game_;
    IZombieSettingsBase& settings_;
};

class TargetInLairZoneConditionBuilder final : public AInstantTaskBuilder {
public:
    TargetInLairZoneConditionBuilder(GameContext& game, IZombieSettingsBase& settings)
        : game_(game), settings_(settings) {}
    std::string_view Name() const override { return "target in lair zone"; }
    bool Run(GameEntity& enemy) override;

private:
    GameContext& game_;
    IZombieSettingsBase& settings_;
};

/// Some metres behind the player, where nothing is in the way.
class AppearActionBuilder final : public AInstantTaskBuilder {
public:
    AppearActionBuilder(GameContext& game, IRayCastProvider& rays) : game_(game), rays_(rays) {}
    std::string_view Name() const override { return "appear"; }
    bool Run(GameEntity& enemy) override;

private:
    GameContext& game_;
    IRayCastProvider& rays_;
    std::array<Collider*, 1> colliders_{};
};
