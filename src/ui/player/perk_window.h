// The perk window: a list of all perks, and the benefits of the selected perk's next level.
#pragma once

#include "engine/canvas/controls.h"
#include "model/attribute.h"
#include "model/events/attribute.h"
#include "model/events/perk.h"
#include "model/perk.h"
#include "ui/framework/linkable_ui_view.h"

struct IPerkBase;
struct IPerkIconsBase;
struct IPerkLocalizer;
struct IPerkService;

// One perk in the list. The cell knows its perk type from its own field, and the linked entity
// adds the level and the lock.
class PerkCellView final : public ListeningUiView<PerkEntity>, public IPerkLevelListener {
public:
    std::optional<EPerkType> perkType; // none for an empty cell
    Ref<Image> iconToClick;
    Ref<Text> textName, textLevel;
    // The tint of the icon while the perk is locked. `Reset` applies it too, so a cell looks
    // locked until a level arrives.
    Color lockedColor;
    void OnLevel(PerkEntity& perk, int value) override;
    void Reset() override;
    DERIVED_FIELDS(PerkCellView, LinkableUiView, perkType, (iconToClick, Part()), (textName, Part()),
                   (textLevel, Part()), lockedColor)

protected:
    void OnLinked() override;
    void Listen(PerkEntity& perk) override;

private:
    Needed<IPerkIconsBase> icons_{this};
    Needed<IPerkService> service_{this};
    Needed<IPerkLocalizer> texts_{this};
};
// The cells that `PerksViewController` goes through when it links the perks.
class PerksCollection final : public UiStaticCollection<PerkCellView> {};
class PerksView final : public UiView {
public:
    Ref<PerksCollection> Collection;
    DERIVED_FIELDS(PerksView, UiView, (Collection, Part()))
};

/// Hidden while it is not linked to a perk.
class PerkUpgradeView final : public ListeningUiView<PerkEntity>, public IPerkLevelListener {
public:
    // Turned on at the end of `Listen` and off in `Reset`, so the link to a perk decides whether
    // the panel is visible.
    Ref<SceneObject> Root;
    Ref<Text> TextName, TextDescription;
    Ref<Image> icon;
    // `NextLevelParams` and `MaxLevel` exclude each other. `CurrentLevelParams` is independent of
    // them: a perk that is not purchased has only a next level, and a perk at its last level has
    // only a current one.
    Ref<SceneObject> CurrentLevelParams, NextLevelParams, MaxLevel;
    // The current pair is written only for a purchased perk, and the next pair only if there is a
    // next level. Otherwise they keep their old text while their group is off.
    Ref<Text> TextCurrentLevel, TextCurrentValue, TextNextLevel, TextNextValue;
    Ref<Text> TextUnlockCost, TextUpgradeCost, TextRequiredLevel;
    Ref<Button> ButtonUnlock, ButtonUpgrade, ButtonClose;
    Ref<SceneObject> LockedButton; // behind the other two buttons
    void OnLevel(PerkEntity& perk, int value) override;
    void Reset() override { Root->SetActive(false); }
    DERIVED_FIELDS(PerkUpgradeView, LinkableUiView, (Root, Required()), (TextName, Part()), (TextDescription, Part()),
                   (icon, Part()), (CurrentLevelParams, Required()), (NextLevelParams, Required()),
                   (MaxLevel, Required()), (TextCurrentLevel, Part()), (TextCurrentValue, Part()),
                   (TextNextLevel, Part()), (TextNextValue, Part()), (TextUnlockCost, Part()),
                   (TextUpgradeCost, Part()), (TextRequiredLevel, Part()), (ButtonUnlock, Part()),
                   (ButtonUpgrade, Part()), (ButtonClose, Part()), (LockedButton, Required()))

protected:
    void Listen(PerkEntity& perk) override;

private:
    Needed<IPerkBase> perks_{this};
    Needed<IPerkIconsBase> icons_{this};
    Needed<IPerkLocalizer> texts_{this};
    Needed<IPerkService> service_{this};
};

// Shows the perk points of the linked entity, which is the player in this window.
class PerkPointsView final : public ListeningUiView<AttributeEntity>, public IPerkPointsListener {
public:
    Ref<Text> TextCount;
    void OnPerkPoints(AttributeEntity& entity, int value) override;
    // There is nothing to hide, so the number stays until the next value replaces it.
    void Reset() override {}
    DERIVED_FIELDS(PerkPointsView, LinkableUiView, (TextCount, Near()))

protected:
    void Listen(AttributeEntity& player) override;
};
