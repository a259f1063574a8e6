/*
 * Runs the controls for building: each frame it tells the player whether the current piece can be
 * placed, and it offers structures, materials and their cost. The two controllers meet in the
 * placement service and the preview. Choosing a material begins the placement of its piece, and
 * the other controller then asks these services which piece is current and what is wrong with its
 * place. The button that places a piece changes nothing in the world here: it creates an entity in
 * the action context.
 */
#include "ui/building/placement_window.h"

#include "building/placement_service.h"
#include "crafting/receipts.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/time/clock.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "ui/items/missing_things.h"

REGISTER_COMPONENT(PlacementView)
REGISTER_COMPONENT(PrimitiveStructureView)
REGISTER_COMPONENT(PrimitiveStructureCollection)
REGISTER_COMPONENT(FastResourceView)
REGISTER_COMPONENT(FastResourcesCollection)
REGISTER_COMPONENT(FastBuildingView)

void FastResourceView::Count(int count) {
    // The counts are refreshed on each frame while the controller is active, so the text is
    // rebuilt only after a change. Since the field starts at -1, a first count of 0 is written
    // too.
    if (std::exchange(count_, count) == count) return;
    countText->Value(Format("{0}", count));
}

namespace {

class PlacementViewController final : public Extends<UiController<PlacementView>, IInitializable, ITickable> {
public:
    void Initialize() override {
        PlacementView& view = View();
        subscriptions_ += view.ButtonInteract->onClick.Add([this] { Place(); });
        subscriptions_ += view.ButtonRight->onClick.Add([this] { Turn(&IConstructionPreviewService::RotateRight); });
        subscriptions_ += view.ButtonLeft->onClick.Add([this] { Turn(&IConstructionPreviewService::RotateLeft); });
        subscriptions_ += view.ButtonCancel->onClick.Add([this] {
            // If no placement is going on, there is nothing to cancel and the tap does nothing.
            if (input_.hasPlacementMode()) input_.RemovePlacementMode();
        });
    }
    void Tick() override {
        if (!IsActive()) return;
        // The preview's reason is read before the preview is told about the materials in this
        // frame. The two strings stay apart, because the price below depends on the materials
        // alone.
        std::string missing = Missing(), whyNot(preview_.WhyNot());
        preview_.LacksMaterial(!missing.empty());
        // A reason from the preview goes first; missing materials are named only if there is no
        // other.
        if (whyNot.empty()) whyNot = missing;
        PlacementView& view = View();
        std::string price = placement_.CanPlace() && missing.empty() ? PriceOfAnother() : "";
        // Keeps the moment when the price first appeared for as long as it stays in view. Place()
        // measures from it, so setting it on each frame would block the button for good.
        if (price.empty()) toldAt_.reset();
        else if (!toldAt_) toldAt_ = clock_.UnscaledTime();
        view.whyNotText->Value(whyNot.empty() ? price : whyNot);
        // Once the preview is done, even a reason is shown in the colour for news, while the
        // button below keeps the colour for a refusal.
        view.whyNotText->Color(whyNot.empty() || preview_.IsDone() ? view.news : view.refusal);
        if (auto* face = view.ButtonInteract->GetObject().Get<Image>())
            face->Color(whyNot.empty() ? view.canBuild : view.cannotBuild);
    }

private:
    /// The materials that are missing for the piece, if it is not ready yet.
    std::string Missing() {
        EObjectType piece = placement_.PlacementObject();
        // A finished piece needs no materials, so its recipe is not looked at.
        if (piece == EObjectType::None || IsReady(piece)) return "";
        const BlueprintReceipt* receipt = receipts_.GetReceiptNullable(piece);
        // Without a recipe nothing can be named as missing, and the text stays empty.
        return receipt ? missing_.Describe(receipt->income) : "";
    }
    bool IsReady(EObjectType piece) { return items_.GetFirstItemFromInventoryOrChests(piece) != nullptr; }
    /// If the player has just placed the last finished piece, returns the price of the next one, which has to be made.
    std::string PriceOfAnother() {
        // The mode names a type only when a particular item is being built, not a structure from
        // the lists. The price is therefore given only for such an item, while it is still the
        // current piece and no finished one is left.
        EObjectType piece = input_.hasPlacementMode() ? input_.placementMode().PlaceObjectType : EObjectType::None;
        if (piece == EObjectType::None || piece != placement_.PlacementObject() || IsReady(piece)) return "";
        const BlueprintReceipt* receipt = receipts_.GetReceiptNullable(piece);
        if (!receipt) return "";
        std::vector<std::string> parts;
        // Two ingredients become, for example, "Wood × 3, Stone × 2". The no-break spaces keep a
        // name and its number on one line.
        for (const ItemVo& item : receipt->income)
            parts.push_back(Format("{0}\u00a0×\u00a0{1}", texts_.GetLocalization(item.Type).title, item.Count));
        return Format("You have none left. Another one takes {0}", Join(parts, ", "));
    }
    // Takes the rotation as a pointer to a method, so that both buttons share the check for pieces
    // that get a message instead of a turn.
    void Turn(void (IConstructionPreviewService::*turn)()) {
        EObjectType piece = placement_.PlacementObject();
        if (piece == EObjectType::WoodenFloor || piece == EObjectType::WoodenWall)
            bus_.Fire(SignalInfoMessage{"It looks the same from every side"});
        else (preview_.*turn)();
    }
    /// The second of two quick taps is ignored, unless the player has turned in between. Further taps place new pieces.
    bool IsDoubleTap() {
        // On slow frames, the first tap may be nearly a frame older than its click.
        float now = clock_.UnscaledTime(), quick = 0.3f + clock_.UnscaledDeltaTime();
        // Each tap replaces the stored time, so the gap is measured from the latest tap, even an
        // ignored one. With frames of 0.02 seconds the limit is 0.32: taps at 10.0, 10.2 and 10.4
        // give the counts 0, 1 and 2, and only the middle one is ignored.
        quickTaps_ = now - std::exchange(tappedAt_, now) < quick ? quickTaps_ + 1 : 0;
        return quickTaps_ == 1 && !preview_.HasLookedOn();
    }
    void Place() {
        constexpr float ReadS = 1;
        // This check comes first because it also records the tap. A tap that is refused because of
        // the price must still count for the next one.
        if (IsDoubleTap()) return;
        if (toldAt_ && clock_.UnscaledTime() - *toldAt_ < ReadS) return; // the player has not read the price yet
        // In the plain game mode a tap is ignored. A mode without a case of its own is an error
        // and throws.
        switch (GameMode mode = game_.gameMode()) {
        case GameMode::Game: break;
        case GameMode::Placement: action_.CreateEntity().AddDoPlacement(std::nullopt); break;
        case GameMode::EditPlacement: action_.CreateEntity().isEditPlacement(true); break;
        default: throw std::invalid_argument("Nothing can be placed in the mode " + NameOf(mode));
        }
    }

    InputContext& input_ = Need();
    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IConstructionPreviewService& preview_ = Need();
    IPlacementService& placement_ = Need();
    IContainerItemService& items_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
    MissingThings& missing_ = Need();
    IObjectLocalizer& texts_ = Need();
    SignalBus& bus_ = Need();
    const Clock& clock_ = Need();
    std::optional<float> toldAt_; // when the price of another piece was shown
    // Lies before zero, so that a tap just after the clock starts is not taken for a second one on
    // frames of usual length.
    float tappedAt_ = -1;
    int quickTaps_ = 0; // since the first tap
    Subscriptions subscriptions_;
};
REGISTER_UI(PlacementViewController)

/// Lets the player choose a structure and its material. Shows the cost, unless a finished piece is ready to build. When
/// the player builds an item from the inventory, there is nothing to choose.
class FastBuildingController final : public Extends<UiController<FastBuildingView>, IUiInitializable, ITickable> {
public:
    // Fills the list of kinds once. The first kind is chosen without building, so that no
    // placement begins before the HUD is shown; OnShow() begins it.
    void InitializeUi() override {
        auto& kinds = *View().primitiveStructureCollection;
        for (const PrimitiveStructureVo& structure : structures_.PrimitiveStructures()) {
            PrimitiveStructureView& kind = kinds.Create();
            kind.structureIcon->Sprite(structureIcons_.Get(structure.structureType));
            kind.StructureVo = structure;
            // The handler keeps a reference to this view, so the view must live as long as its
            // subscription.
            pressed_ += kind.structureButton->onClick.Add([this, &kind] { ChooseKind(kind, true); });
        }
        if (kinds.Count() > 0) ChooseKind(kinds[0], false);
    }

    /// The player may have placed the finished piece since the last frame, or received materials from anywhere.
    void Tick() override {
        if (!IsActive()) return;
        ShowCounts();
        // Compares with what ShowCost() displayed last, so the cells are rebuilt only when the
        // stock or the finished pieces have changed.
        if (ready_ != Ready() || owned_ != Owned()) ShowCost();
    }

protected:
    void OnShow() override {
        auto& materials = *View().fastResourcesCollection;
        ShowCounts();
        // When a piece that already stands is moved, the whole panel is hidden, as nothing is
        // chosen or paid for.
        bool isMoved = input_.hasPlacementMode() && input_.placementMode().ChangePlaceObjectUid;
        EObjectType thing = input_.hasPlacementMode() ? input_.placementMode().PlaceObjectType : EObjectType::None;
        bool isStructure = thing == EObjectType::None;
        View().GetObject().SetActive(!isMoved);
        View().primitiveStructureCollection->GetObject().SetActive(isStructure);
        materials.GetObject().SetActive(isStructure);
        if (!isStructure) {
            // The piece comes from the mode, so only its cost is shown and no placement is begun
            // here.
            chosen_ = thing;
            ShowCost();
        } else if (materials.Count() > 0) {
            // Returns to the first material of the kind that was chosen last, and begins to place
            // its piece at once.
            ChooseMaterial(materials[0], true);
        }
    }

private:
    /// Counts everything that the player carries, as the cost does.
    void ShowCounts() {
        for (FastResourceView* material : *View().fastResourcesCollection)
            material->Count(containers_.GetCurrentPlayerCountByType(material->ResourceVo.Type));
    }

    void ChooseKind(PrimitiveStructureView& chosen, bool build) {
        // Must be set before a material is chosen, because ChooseMaterial() passes it on to the
        // preview.
        isRoof_ = chosen.StructureVo.structureType == EPrimitiveStructureType::Roof;
        for (PrimitiveStructureView* kind : *View().primitiveStructureCollection)
            kind->frame->GetObject().SetActive(kind == &chosen);
        auto& materials = *View().fastResourcesCollection;
        // The handlers refer to the views in the list, so they are dropped before the views are
        // cleared.
        choices_.Clear();
        materials.Clear();
        for (EObjectType piece : chosen.StructureVo.outcomeItems) {
            const BlueprintReceipt* receipt = receipts_.GetReceiptNullable(piece);
            // The next lines take the first ingredient, which an empty recipe does not have.
            if (!receipt || receipt->income.empty()) continue;
            FastResourceView& material = materials.Create();
            // The first ingredient stands for the piece in the list: one made of 4 wood and 2
            // stone is offered as wood. ShowCost() lists both.
            material.ResourceVo = receipt->income.front();
            material.OutputItem = piece;
            material.pieceIcon->Sprite(icons_.GetIconObject(piece));
            material.resourceIcon->Sprite(icons_.GetIconObject(material.ResourceVo.Type));
            choices_ += material.resourceButton->onClick.Add([this, &material] { ChooseMaterial(material, true); });
        }
        ShowCounts();
        if (materials.Count() > 0) ChooseMaterial(materials[0], build);
    }
    void ChooseMaterial(FastResourceView& chosen, bool build) {
        for (FastResourceView* material : *View().fastResourcesCollection)
            material->frame->GetObject().SetActive(material == &chosen);
        // ShowCost() reads this field, so it is set first.
        chosen_ = chosen.OutputItem;
        ShowCost();
        if (!build) return;
        placement_.BeginPlacementItem(chosen.OutputItem);
        preview_.IsRoof(isRoof_);
    }
    /// The player's stock of each material for the chosen piece.
    std::vector<int> Owned() {
        // One count for each ingredient, in the order of the recipe. ShowCost() relies on that
        // order to pair them by index. Without a recipe the list is empty.
        std::vector<int> counts;
        if (const BlueprintReceipt* receipt = receipts_.GetReceiptNullable(chosen_))
            for (const ItemVo& item : receipt->income)
                counts.push_back(containers_.GetCurrentPlayerCountByType(item.Type));
        return counts;
    }
    /// Describes finished pieces, which are placed before new ones are made.
    std::string Ready() {
        // Carried pieces are named first; a piece found elsewhere is mentioned only if the player
        // carries none.
        if (int carried = containers_.GetCurrentPlayerCountByType(chosen_))
            return Format("You are carrying {0}, ready to build", carried);
        return items_.GetFirstItemFromInventoryOrChests(chosen_) ? "One is ready at the bench where it was made" : "";
    }
    void ShowCost() {
        auto& cost = *View().costCollection;
        cost.Clear();
        // Both are stored before the early return below, or Tick() would see a difference on each
        // frame and rebuild the cost again.
        owned_ = Owned();
        ready_ = Ready();
        const BlueprintReceipt* receipt = receipts_.GetReceiptNullable(chosen_);
        View().readyText->Value(ready_);
        View().readyText->GetObject().SetActive(!ready_.empty());
        if (!ready_.empty() || !receipt) return;
        // With 3 owned of 4 needed, the cell reads "3/4" and the 3 has the colour for too little.
        // With 4 owned it has the other colour.
        for (size_t i = 0; i < owned_.size(); i++) {
            const ItemVo& item = receipt->income[i];
            int there = owned_[i];
            ContainerItemView& cell = cost.Create();
            cell.SetObjectType(item.Type);
            cell.TextCount->Value(
                Format("{0}/{1}", ColoredNumber(there, there < item.Count ? View().tooLittle : View().enough, 28),
                       item.Count));
        }
    }

    IFastBuildingBase& structures_ = Need();
    IPrimitiveStructureIconBase& structureIcons_ = Need();
    IIconsDatabase& icons_ = Need();
    IPlacementService& placement_ = Need();
    IConstructionPreviewService& preview_ = Need();
    IContainerService& containers_ = Need();
    IContainerItemService& items_ = Need();
    InputContext& input_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
    EObjectType chosen_{};
    std::string ready_;
    std::vector<int> owned_;
    bool isRoof_ = false;
    // The first lasts as long as the kinds do; the second is renewed whenever a kind is chosen.
    Subscriptions pressed_, choices_;
};
REGISTER_UI(FastBuildingController)

struct PlacementWindow final : WindowBase {
    // Controllers are listed by name, so renaming one of the classes above means changing its
    // string here too.
    PlacementWindow()
        : WindowBase("Placement", {"InfoMessageViewController", "PlacementViewController", "FastBuildingController",
                                   "MoveViewController", "TouchpadViewController"}) {}
};
REGISTER_UI(PlacementWindow)

} // namespace
