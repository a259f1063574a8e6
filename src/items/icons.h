// Tables of icons. For an unknown type they return null, unless a comment says that they throw.
#pragma once

#include "engine/canvas/graphics.h"
#include "model/tables/rows.h"

using Icon = std::shared_ptr<const Sprite>;

class IIconsDatabase {
public:
    struct MarkerIcons {
        Icon yellow, blue, missionTrigger;
        FIELDS(MarkerIcons, yellow, blue, missionTrigger)
    };

    virtual ~IIconsDatabase() = default;
    /// Returns the icon with the name of the object, unless the table names another.
    virtual Icon GetIconObject(EObjectType objectType) const = 0;
    virtual Icon GetIconObject(EEnemyType enemyType) const = 0;
    virtual Icon GetAttributeIcon(EPlayerAttribute playerAttribute) const = 0;
    virtual Icon GetCoinIcon() const = 0;
    virtual Icon GetSurvivalPointIcon() const = 0;
    virtual Icon GetExperiencePointIcon() const = 0;
    virtual Icon GetHungerIcon() const = 0;
    virtual Icon GetThirstIcon() const = 0;
    virtual const MarkerIcons& GetMarkerIcons() const = 0;
};

/// Icons for the use button.
class IInteractingIconBase {
public:
    virtual ~IInteractingIconBase() = default;
    /// Throws if the type has no row.
    virtual Icon Get(InteractType type) const = 0;
    /// Returns the icon from the table's second list, which loot containers use. Null if the type has no row.
    virtual Icon GetAimable(InteractType type) const = 0;
};

class IPrimitiveStructureIconBase {
public:
    virtual ~IPrimitiveStructureIconBase() = default;
    /// Throws if the type has no row.
    virtual Icon Get(EPrimitiveStructureType type) const = 0;
};

class IRestorableIconsBase {
public:
    virtual ~IRestorableIconsBase() = default;
    virtual Icon GetIcon(EObjectType objectType) const = 0;
};

class IStationIconsBase {
public:
    virtual ~IStationIconsBase() = default;
    virtual Icon GetIcon(EStationType stationType) const = 0;
};

/// The paper that a note is written on.
class INoteBackImageBase {
public:
    virtual ~INoteBackImageBase() = default;
    /// Throws if the type has no row.
    virtual Icon GetNoteBack(ENoteBackType noteBackType) const = 0;
};
