/*
 * Shows a list of perks and a panel for the selected one, and passes on the player's wish to
 * upgrade it. When the list is shown, its cells are linked to the perk entities again, and a click
 * on an icon opens the panel for that perk. A linked view listens to its entity and also draws the
 * value that the entity already has. The upgrade buttons only set a flag on the linked perk, and
 * the panel is redrawn when the entity reports a new level.
 */
#include "ui/player/perk_window.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "model/components/standard.h"
#include "player/progress/perk_service.h"
#include "ui/framework/single_press.h"

// --- all perks ---

void PerkCellView::OnLinked() {
    // Reset comes before the check, so that a cell without a perk type also gets the locked look.
    // The icon and the title depend only on the cell's own type, so they need no entity.
    Reset();
    if (!perkType) return;
    iconToClick->Sprite(icons_->GetIconPerk(*perkType));
    textName->Value(texts_->GetValue(*perkType).title);
}
void PerkCellView::Reset() {
    textLevel->GetObject().SetActive(false);
    iconToClick->Color(lockedColor);
}
void PerkCellView::Listen(PerkEntity& perk) {
    listening_ += perk.Listen(*this);
    // Draws the level that the entity has now, without waiting for the next change.
    if (perk.hasLevel()) OnLevel(perk, perk.level());
}
void PerkCellView::OnLevel(PerkEntity& perk, int value) {
    // The lock comes from the service and not from `value`, so a cell can be out of date even
    // though its level has not changed. An unlocked perk at level 0 has a normal icon and no
    // number.
    bool isLocked = service_->IsLockedByLevel(perk);
    textLevel->Value(Format("{0}", value));
    textLevel->GetObject().SetActive(!isLocked && value > 0);
    iconToClick->Color(isLocked ? lockedColor : Color());
}

// --- the selected perk ---

void PerkUpgradeView::Listen(PerkEntity& perk) {
    EPerkType type = perk.perkType();
    PerkLocalizationValue text = texts_->GetValue(type);
    TextName->Value(text.title);
    TextDescription->Value(text.description);
    if (auto sprite = icons_->GetIconPerk(type)) icon->Sprite(sprite);
    listening_ += perk.Listen(*this);
    if (perk.hasLevel()) OnLevel(perk, perk.level());
    // Comes last, so that the panel appears with its texts and levels already filled in.
    Root->SetActive(true);
}
void PerkUpgradeView::OnLevel(PerkEntity& perk, int level) {
    EPerkType type = perk.perkType();
    // The list starts at index 0 with level 1. At level 2 the current value is therefore
    // `levels[1]`, and the next one is `levels[2]`.
    auto levels = perks_->GetParameters(type);
    bool isPurchased = service_->IsPurchased(perk), isLocked = service_->IsLockedByLevel(perk),
         hasNext = perks_->HasNextUpgrade(type, level);
    // A purchased perk must have at least level 1, because `level - 1` is used as an index.
    if (isPurchased) {
        TextCurrentLevel->Value(Format("{0}", level));
        TextCurrentValue->Value(levels[level - 1]->GetValue());
    }
    if (hasNext) {
        TextNextLevel->Value(Format("{0}", level + 1));
        TextNextValue->Value(levels[level]->GetValue());
    }
    CurrentLevelParams->SetActive(isPurchased);
    NextLevelParams->SetActive(hasNext);
    MaxLevel->SetActive(!hasNext);
    // With a next level there are three cases: a purchased perk offers the upgrade, an unpurchased
    // one offers the unlocking, and a locked one offers neither, so that `LockedButton` is seen.
    // At the last level all three are off.
    ButtonUnlock->GetObject().SetActive(hasNext && !isPurchased && !isLocked);
    ButtonUpgrade->GetObject().SetActive(hasNext && isPurchased);
    LockedButton->SetActive(hasNext);
    if (const PerkVo* settings = perks_->Get(type)) {
        TextUnlockCost->Value(Format("{0}", settings->costOfUnblocking));
        TextUpgradeCost->Value(Format("{0}", settings->costOfDevelopment));
        TextRequiredLevel->Value(Format("{0}", settings->requiredLevel));
    }
}

void PerkPointsView::Listen(AttributeEntity& player) {
    listening_ += player.Listen(*this);
    if (player.hasPerkPoints()) OnPerkPoints(player, player.perkPoints());
}
void PerkPointsView::OnPerkPoints(AttributeEntity& entity, int value) {
    // Events of entities other than the linked one are ignored.
    if (&entity == LinkedEntity()) TextCount->Value(Format("{0}", value));
}

// --- controllers ---

namespace {

class PerkUpgradeViewController final : public Extends<UiController<PerkUpgradeView>, IUiInitializable> {
public:
    void InitializeUi() override {
        View().Reset();
        // Only sends the command. Other systems check the price and the conditions, and the view shows the new level.
        for (Button* button : {View().ButtonUnlock.Get(), View().ButtonUpgrade.Get()})
            pressed_ += OnSinglePress(*button, [this] {
                // The perk is looked up at the time of the press, so this handler is added once
                // and serves whichever perk is linked.
                if (PerkEntity* perk = View().LinkedEntity()) perk->isUpgradePerk(true);
            });
        pressed_ += View().ButtonClose->onClick.Add([this] { View().Unlink(); });
    }
    void Open(PerkEntity& perk) {
        // `Listen` adds to the subscriptions, so the previous perk is unlinked before the next one
        // is linked.
        View().Unlink();
        View().Link(perk);
    }

protected:
    void OnHide() override { View().Unlink(); }

private:
    Subscriptions pressed_;
};
REGISTER_UI(PerkUpgradeViewController)

class PerksViewController final : public UiController<PerksView> {
protected:
    /// Updated each time, because the player may have reached the level that a perk requires.
    void OnShow() override {
        // Without this, each time the window is shown another handler would be added to every
        // icon, and one click would open the panel several times.
        clicks_.Clear();
        for (auto& cell : *View().Collection) {
            PerkEntity* perk = cell->perkType ? perk_.GetEntityWithPerkType(*cell->perkType) : nullptr;
            if (!perk) continue;
            cell->Unlink();
            cell->Link(*perk);
            clicks_ +=
                PointerEvents::Of(*cell->iconToClick).click.Add([this, perk](PointerEvent&) { upgrade_.Open(*perk); });
        }
    }

private:
    PerkContext& perk_ = Need();
    PerkUpgradeViewController& upgrade_ = Need();
    Subscriptions clicks_;
};
REGISTER_UI(PerksViewController)

class PerkPointsViewController final : public Extends<UiController<PerkPointsView>, IUiInitializable> {
public:
    // The player entity must exist by now, because the pointer is dereferenced.
    void InitializeUi() override { View().Link(*attribute_.playerEntity()); }

private:
    AttributeContext& attribute_ = Need();
};
REGISTER_UI(PerkPointsViewController)

} // namespace

// The strings match the class names given to `REGISTER_UI`, so a renamed controller has to be
// renamed here too.
struct PerksWindow final : WindowBase {
    PerksWindow()
        : WindowBase("Perks", {"SurvivalPointsLimitViewController", "PerkUpgradeViewController",
                               "SurvivalPointsViewController", "PerkPointsViewController", "PerksViewController",
                               "FastMenuViewController", "CloseViewController", "DamageViewController"}) {}
};
REGISTER_UI(PerksWindow)

REGISTER_COMPONENT(PerkCellView)
REGISTER_COMPONENT(PerksCollection)
REGISTER_COMPONENT(PerksView)
REGISTER_COMPONENT(PerkUpgradeView)
REGISTER_COMPONENT(PerkPointsView)
