// Tables of icons. For an unknown type they return null, unless a comment says that they throw.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/interface.h"
#include "model/tables/rows.h"

using Icon = std::shared_ptr<const Sprite>;

struct IIconsDatabase : Interface {
    struct MarkerIcons {
        Icon yellow, blue, missionTrigger;
        FIELDS(MarkerIcons, yellow, blue, missionTrigger)
    };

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
struct IInteractingIconBase : Interface {
    /// Throws if the type has no row.
    virtual Icon Get(InteractType type) const = 0;
    /// Returns the icon from the table's second list, which loot containers use. Null if the type has no row.
    virtual Icon GetAimable(InteractType type) const = 0;
};

struct IPrimitiveStructureIconBase : Interface {
    /// Throws if the type has no row.
    virtual Icon Get(EPrimitiveStructureType type) const = 0;
};

struct IRestorableIconsBase : Interface {
    virtual Icon GetIcon(EObjectType objectType) const = 0;
};

struct IStationIconsBase : Interface {
    virtual Icon GetIcon(EStationType stationType) const = 0;
};

/// The paper that a note is written on.
struct INoteBackImageBase : Interface {
    /// Throws if the type has no row.
    virtual Icon GetNoteBack(ENoteBackType noteBackType) const = 0;
};
