// What things look like, and the wording of the game's messages.
#pragma once

#include "engine/interface.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "model/tables/rows.h"

struct IMaterialsBase : Interface {
    /// Throws if the name is unknown.
    virtual const Material& Get(std::string_view name) const = 0;
};

struct IPrefabsBase : Interface {
    /// Throws if the name is unknown.
    virtual const Template& Get(std::string_view name) const = 0;
    virtual const Template* TryGet(std::string_view name) const = 0;
};

struct FxPrefab {
    FxType Type{};
    Template Prefab;
    FIELDS(FxPrefab, (Type, Key()), Prefab)
};

struct IFxObjectBase : Interface {
    virtual const std::vector<FxPrefab>& FxObjects() const = 0;
};

/// The bodies that an enemy type can have.
struct ModelViews {
    EEnemyType enemyType{};
    std::vector<Template> views;
    FIELDS(ModelViews, (enemyType, Key()), views)
};

struct IEnemyModelViewBase : Interface {
    virtual const std::vector<::ModelViews>& ModelViews() const = 0;
};

/// A message that the game shows on the screen.
struct GameLogVo {
    ::GameLogType GameLogType{};
    std::string Pattern;
    bool DisplayShadow = false;
    std::string LocalizationKey;
    FIELDS(GameLogVo, (GameLogType, Key()), Pattern, DisplayShadow, LocalizationKey)
};

struct IGameLogsBase : Interface {
    /// Throws if the type has no row.
    virtual const GameLogVo& GetPatternByLogType(GameLogType type) const = 0;
};

struct IGameNotificationBase : Interface {
    /// Throws if the type has no row.
    virtual const std::string& GetPatternByNotificationType(EGameNotificationType type) const = 0;
};

/// Paths of resources that are loaded when they are needed.
struct IResourceLinksDatabase : Interface {
    /// Throws if the name is unknown.
    virtual const std::string& GetLink(std::string_view name) const = 0;
};

/// How usable things attract the player's attention.
struct HighlightSettings {
    float delay = 0, blinkTime = 0; // seconds
    FIELDS(HighlightSettings, delay, blinkTime)
};

struct InteractableMarkerSettings {
    float visibilityDistance = 0, hideOutDistance = 0; // metres
    float showAfterFocusTimeS = 0;
    FIELDS(InteractableMarkerSettings, visibilityDistance, hideOutDistance, showAfterFocusTimeS)
};

struct IEffectSettingsDatabase : Interface {
    virtual const ::HighlightSettings& HighlightSettings() const = 0;
    virtual const ::InteractableMarkerSettings& InteractableMarkerSettings() const = 0;
};

struct ObjectData {
    EObjectType type{};
    std::vector<Template> Prefabs; // one is chosen at random
    FIELDS(ObjectData, (type, Key()), Prefabs)
};

/// The template for each type of object in the world.
struct IObjectBase : Interface {
    virtual const std::vector<ObjectData>& Objects() const = 0;
    virtual bool Contains(EObjectType type) const = 0;
    /// Throws if the type has no row.
    virtual const Template& Get(EObjectType type) const = 0;
};

/// What is shown on the ground for objects whose own template cannot be picked up.
class ILootReplacementBase : public IObjectBase {};
