/*
 * Finds sprites in lists of rows, each with a key and a sprite. Two helpers do the searching: Find
 * answers a missing row with null, while Get throws and names the key. Tables whose rows are
 * required have a Check that calls their own getters for the values of an enum, so a gap shows up
 * there and not at the first use of the icon.
 */
#include "items/icons.h"

#include "items/object_settings.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"

namespace {

/// A row such as [Apple, "Apple"].
template <class K>
struct IconRow {
    K type{};
    Icon sprite;
    FIELDS(IconRow, (type, Key()), sprite)
};

// A row without a sprite also gives null, so the caller cannot tell it from a missing row.
template <class K>
Icon Find(const std::vector<IconRow<K>>& icons, K type) {
    auto* row = FindRow(icons, &IconRow<K>::type, type);
    return row ? row->sprite : nullptr;
}
// The error text needs a place {0}, which is filled with the key. Only a missing row throws; a row
// without a sprite still gives null.
template <class K>
Icon Get(const std::vector<IconRow<K>>& icons, K type, std::string_view error) {
    return OrThrow(FindRow(icons, &IconRow<K>::type, type), error, type).sprite;
}

struct IconsDatabase final : IIconsDatabase {
    std::vector<IconRow<EObjectType>> iconObjects;
    std::vector<IconRow<EEnemyType>> enemyIconObjects;
    std::vector<IconRow<EPlayerAttribute>> playerAttributeIconObjects;
    Icon coinIcon, survivalPointIcon, experienceIcon, hungerIcon, thirstIcon;
    MarkerIcons markerIcons;

    Icon GetIconObject(EObjectType objectType) const override {
        Icon own = Find(iconObjects, objectType);
        // The condition groups as (own || type is None). An Apple without a row therefore gets the
        // sprite named "Apple", while None without a row stays null and no sprite is looked up
        // under its name.
        return own || objectType == EObjectType::None ? own : Sprite::Of(NameOf(objectType));
    }
    // Has no fallback to a sprite of the same name, unlike the overload for objects.
    Icon GetIconObject(EEnemyType enemyType) const override { return Find(enemyIconObjects, enemyType); }
    Icon GetAttributeIcon(EPlayerAttribute playerAttribute) const override {
        return Find(playerAttributeIconObjects, playerAttribute);
    }
    Icon GetCoinIcon() const override { return coinIcon; }
    Icon GetSurvivalPointIcon() const override { return survivalPointIcon; }
    Icon GetExperiencePointIcon() const override { return experienceIcon; }
    Icon GetHungerIcon() const override { return hungerIcon; }
    Icon GetThirstIcon() const override { return thirstIcon; }
    const MarkerIcons& GetMarkerIcons() const override { return markerIcons; }

    void Check(TableCheck& check) const {
        // Enemies have no fallback, so each value of the enum needs its own row.
        check.ExpectEach<EEnemyType>("{0} has no icon", [&](EEnemyType type) { return GetIconObject(type); });
        // Goes through the getter, so an object without a row is checked by the sprite of its own
        // name. The loop covers the objects of the objects table, not the whole enum.
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects())
            check.Follow(GetIconObject(object.type), NameOf(object.type));
    }

    FIELDS(IconsDatabase, iconObjects, enemyIconObjects, playerAttributeIconObjects, coinIcon, survivalPointIcon,
           experienceIcon, hungerIcon, thirstIcon, markerIcons)
};

struct InteractingIconBase final : IInteractingIconBase {
    std::vector<IconRow<InteractType>> interactingIcons, interactingAimableIcons;

    Icon Get(InteractType type) const override {
        // The leading :: is needed, because the member Get hides the function template of the same
        // name.
        return ::Get(interactingIcons, type, "[InteractingIconBase] No icon for interact type: {0}");
    }
    // A missing row is an accepted answer here, so Check tests the first list alone.
    Icon GetAimable(InteractType type) const override { return Find(interactingAimableIcons, type); }

    void Check(TableCheck&) const {
        // The icon is dropped, since the exception from Get is the test. None is left out and
        // needs no row.
        for (InteractType type : AllOf<InteractType>())
            if (type != InteractType::None) Get(type);
    }

    FIELDS(InteractingIconBase, interactingIcons, interactingAimableIcons)
};

struct PrimitiveStructureIconBase final : IPrimitiveStructureIconBase {
    std::vector<IconRow<EPrimitiveStructureType>> primitiveStructureIconVos;

    Icon Get(EPrimitiveStructureType type) const override {
        return ::Get(primitiveStructureIconVos, type,
                     "[PrimitiveStructureIconBase] No icon for primitive structure: {0}");
    }

    void Check(TableCheck&) const {
        // Skips no value, so a new value of the enum needs a row as soon as it is added.
        for (EPrimitiveStructureType type : AllOf<EPrimitiveStructureType>()) Get(type);
    }

    FIELDS(PrimitiveStructureIconBase, primitiveStructureIconVos)
};

struct RestorableIconsBase final : IRestorableIconsBase {
    std::vector<IconRow<EObjectType>> iconObjects;

    // An object without a row gives null here, even if a sprite has its name.
    Icon GetIcon(EObjectType objectType) const override { return Find(iconObjects, objectType); }

    FIELDS(RestorableIconsBase, iconObjects)
};

struct StationIconsBase final : IStationIconsBase {
    std::vector<IconRow<EStationType>> iconObjects;

    Icon GetIcon(EStationType stationType) const override { return Find(iconObjects, stationType); }

    FIELDS(StationIconsBase, iconObjects)
};

struct NoteBackSpriteBase final : INoteBackImageBase {
    std::vector<IconRow<ENoteBackType>> noteBacks;

    Icon GetNoteBack(ENoteBackType noteBackType) const override {
        if (auto* row = FindRow(noteBacks, &IconRow<ENoteBackType>::type, noteBackType)) return row->sprite;
        // Thrown here and not through Get, which fixes the type of the exception as
        // std::invalid_argument.
        throw std::invalid_argument(Format("[NoteBackSpriteBase] No sprite for note back {0}", noteBackType));
    }

    void Check(TableCheck&) const {
        for (ENoteBackType type : AllOf<ENoteBackType>()) GetNoteBack(type);
    }

    FIELDS(NoteBackSpriteBase, noteBacks)
};

} // namespace

REGISTER_TABLE(IIconsDatabase, IconsDatabase, BoundBy::Installer)
REGISTER_TABLE(IInteractingIconBase, InteractingIconBase, BoundBy::Installer)
REGISTER_TABLE(IPrimitiveStructureIconBase, PrimitiveStructureIconBase, BoundBy::Installer)
REGISTER_TABLE(IRestorableIconsBase, RestorableIconsBase, BoundBy::Installer)
REGISTER_TABLE(IStationIconsBase, StationIconsBase, BoundBy::Installer)
REGISTER_TABLE(INoteBackImageBase, NoteBackSpriteBase, BoundBy::Installer)
