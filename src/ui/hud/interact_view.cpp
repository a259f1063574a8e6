/*
 * Turns touches on the HUD's buttons into requests to the game, and draws the buttons according to
 * the state of game entities. The controller's Initialize subscribes the handlers, which set input
 * flags, create input entities, change the game mode, fire signals or open windows. InitializeUi
 * links the views to their entities, which must exist by then. After that the entities notify the
 * linked views, which redraw themselves, while stealth, the tutorial and new items reach their
 * buttons through the controller.
 */
#include "ui/hud/interact_view.h"

#include "engine/container/named_services.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "items/containers.h"
#include "items/icons.h"
#include "model/components/interact_info.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "model/records/object_type.h"
#include "model/screen/item_windows.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/game_modes.h"
#include "train/travel_service.h"
#include "ui/hud/touchpad.h"
#include "world/game_extensions.h"

REGISTER_COMPONENT(InventoryButtonView)
REGISTER_COMPONENT(StealthButtonView)
REGISTER_COMPONENT(TogglePersonButtonView)
REGISTER_COMPONENT(EditPlacementLinkableView)
REGISTER_COMPONENT(AttackLinkableButton)
REGISTER_COMPONENT(WhileOnHisFeet)
REGISTER_COMPONENT(InteractView)
REGISTER_UI(InteractViewController)

struct DiaryWindow;
struct InGameMenuWindow;
struct StoreWindow;

// --- single buttons ---

void StealthButtonView::SetPressed(bool pressed) {
    isPressed_ = pressed;
    ProcessState();
}

void StealthButtonView::SetAvailable(bool available) {
    button->SetAvailable(available);
    ProcessState();
}

// The colour follows the pressed state alone, while the outline also needs the button to be
// available. A pressed button that becomes unavailable keeps its pressed colour and loses the
// outline, and gets the outline back once it is available, since isPressed_ is not cleared.
void StealthButtonView::ProcessState() {
    GetButton().Target()->Color(isPressed_ ? colorPressed : colorDefault);
    pressedOutline->SetActive(isPressed_ && button->IsAvailable());
}

Subscription StealthButtonView::SubscribeOnPressed(std::function<void()> action) {
    // The availability is checked at each press and not when subscribing, so a later SetAvailable
    // takes effect at once.
    return PointerEvents::Of(GetButton()).down.Add([this, action](PointerEvent&) {
        if (button->IsAvailable()) action();
    });
}

void TogglePersonButtonView::Listen(GameEntity& player) {
    listening_ += player.Listen(*this);
    SetFirstPerson(player.isFirstPerson());
}

void TogglePersonButtonView::SetFirstPerson(bool firstPerson) {
    pressedOutline->SetActive(firstPerson);
    button->Target()->Color(firstPerson ? colorPressed : colorDefault);
}

void EditPlacementLinkableView::Listen(GameEntity& entity) {
    listening_ += entity.Listen(*this);
    OnGameMode(entity, entity.gameMode());
}

void EditPlacementLinkableView::SetOffered(bool offered) {
    isOffered_ = offered;
    // Before the view is linked there is no entity and just the flag is stored; Listen then draws
    // with it through OnGameMode.
    if (GameEntity* entity = LinkedEntity()) OnGameMode(*entity, entity->gameMode());
}

// While the player chooses, the close button and the text replace the edit button and the attack.
// In a mode other than Game, such as Swimming, an offered edit button stays visible but cannot be
// used. Withdrawing the offer does not touch the close button, so a player who is choosing can
// still leave.
void EditPlacementLinkableView::OnGameMode(GameEntity&, GameMode mode) {
    bool choosing = mode == GameMode::PreEditPlacement;
    ButtonEdit->GetObject().SetActive(isOffered_ && !choosing);
    ButtonEdit->Interactable(mode == GameMode::Game); // constructions cannot be moved while swimming
    ButtonClose->GetObject().SetActive(choosing);
    TextEditObjectPlace->SetActive(choosing);
    Attack->SetActive(!choosing);
}

void WhileOnHisFeet::Listen(GameEntity& player) {
    listening_ += player.Listen(*this);
    group->Show(!player.isPlayerKnocked());
}

// --- attack ---

static Subscription OnHeld(Button& button, std::function<void(bool)> action) {
    auto& events = PointerEvents::Of(button);
    // Both registrations share one owner, which the returned subscription keeps alive and clears,
    // so the press and the release handler end together.
    auto both = std::make_shared<Subscriptions>();
    *both += events.down.Add([action](PointerEvent&) { action(true); });
    *both += events.up.Add([action](PointerEvent&) { action(false); });
    return Subscription([both] { both->Clear(); });
}

Subscription AttackLinkableButton::OnInteractHeld(std::function<void(bool)> action) {
    return OnHeld(*ButtonInteract, std::move(action));
}

void AttackLinkableButton::Listen(GameEntity& entity) {
    listening_ += entity.Listen(*this);
    // The linked entity reports the weapon, but the button also shows the tool for the object in
    // focus, so it listens to that entity too, if there is one.
    if (GameEntity* focus = game_->interactInfoEntity()) listening_ += focus->Listen(*this);
    if (!entity.hasWeaponInteractInfo() || !entity.weaponInteractInfo()) Reset();
}

// The value is stored first, and the look is then chosen from weapon_ and focus_ together, with
// the weapon before the tool. If a resource comes into focus while a weapon is in hand, the weapon
// is drawn again; when the weapon breaks, the stored focus_ brings up the tool without another
// focus notification.
void AttackLinkableButton::Follow(std::optional<InteractInfo>& known, const std::optional<InteractInfo>& value) {
    if (value == known) return;
    known = value;
    if (weapon_) {
        // The parameters of a weapon info must be WeaponInteractParameters, because a failed cast
        // of a reference throws std::bad_cast.
        auto& weapon = dynamic_cast<const WeaponInteractParameters&>(*weapon_->Parameters);
        Draw(weapon.WeaponType, weapon.RemainWeaponDurabilityCoeff, weapon.ReloadCoeff);
    } else if (focus_ && focus_->Type == InteractType::Resource && focus_->Success) {
        auto& resource = dynamic_cast<const ResourceInteractParameters&>(*focus_->Parameters);
        Draw(resource.ToolTypeRequired, resource.RemainToolDurabilityCoeff, 0);
    } else {
        Reset();
    }
}

void AttackLinkableButton::Draw(EObjectType thing, float durability, float reload) {
    SetShown(true);
    ImageIcon->Sprite(iconsDatabase_->GetIconObject(thing));
    ImageFillDurability->Amount(durability);
    ImageFillReload->Amount(reload);
}

void AttackLinkableButton::Reset() {
    SetShown(false);
    ImageFillDurability->Amount(0);
    ImageFillReload->Amount(0);
}

void AttackLinkableButton::SetShown(bool shown) {
    if (DurabilityElements) DurabilityElements->SetActive(shown);
    ImageIcon->GetObject().SetActive(shown);
    ImageIconUnavailable->GetObject().SetActive(shown);
    BareHand->SetActive(!shown);
}

void AInteractView::ConnectAttack(InputContext& input, TouchpadViewController& touchpad, Subscriptions& subscriptions) {
    Button& button = *attackLinkableButton->ButtonInteract;
    subscriptions += PointerEvents::Of(button).drag.Add(
        [&touchpad](PointerEvent& event) { touchpad.SetDragPointerEventData(event); });
    subscriptions += attackLinkableButton->OnInteractHeld([&input](bool held) { input.isInteractHeld(held); });
    // A click becomes an entity of its own, unlike the held flag above, so two quick clicks remain
    // two requests.
    subscriptions += button.onClick.Add([&input] { input.CreateEntity().isWeaponInteract(true); });
}

// --- all buttons together ---

void InteractViewController::Initialize() {
    InteractView& view = View();
    auto onClick = [this](const Ref<Button>& button, std::function<void()> action) {
        subscriptions_ += button->onClick.Add(std::move(action));
    };

    onClick(view.interactLinkableButton->ButtonInteract, [this] { Interact(); });
    onClick(view.interactLinkableButton->ButtonHarvest, [this] { Interact(); });
    subscriptions_ += OnHeld(*view.interactLinkableButton->ButtonHarvest, // repeats blows while it is held
                             [this](bool held) { input_.isInteractHeld(held); });
    view.ConnectAttack(input_, touchpadViewController_, subscriptions_);
    // This is a second click handler beside the one from ConnectAttack. The attack is requested in
    // any case, and the explanation is merely added when it applies.
    onClick(view.attackLinkableButton->ButtonInteract, [this] { ExplainWhyNot(); });
    onClick(view.ButtonInventory->Button, [this] { OpenInventory(); });
    onClick(view.ButtonCraft, [this] { OpenCraft(); });
    subscriptions_ += PointerEvents::Of(*view.ButtonJump).down.Add([this](PointerEvent&) { input_.isJump(true); });
    subscriptions_ += view.ButtonStealth->SubscribeOnPressed([this] { input_.isStealthModePressed(true); });
    onClick(view.ButtonDiary, [this] { OpenWindow<DiaryWindow>(bus_, EWindowLayer::Local); });
    onClick(view.ButtonTogglePerson->button, [this] { input_.isTogglePerson(true); });
    onClick(view.EditPlacementView->ButtonEdit, [this] { game_.ReplaceGameMode(GameMode::PreEditPlacement); });
    onClick(view.EditPlacementView->ButtonClose, [this] { game_.ReplaceGameMode(GameMode::Game); });
    onClick(view.ButtonInGameMenu, [this] { OpenWindow<InGameMenuWindow>(bus_, EWindowLayer::Local); });
    onClick(view.buttonFastBuilding, [this] { StartFastBuilding(); });
    subscriptions_ += bus_.Subscribe<SignalAddItemInContainer>([this](const SignalAddItemInContainer& signal) {
        if (signal.IsInventoryOrInbox) SetInventoryNotificationVisible(true);
    });
    onClick(view.ButtonStore, [this] { OpenWindow<StoreWindow>(bus_, EWindowLayer::Local); });
    onClick(view.ButtonMap, [this] { travelService_.ShowMap(); });
}

void InteractViewController::InitializeUi() {
    // Turns a null entity into an exception with a clear text, because Link is given a reference
    // and a null pointer must not be dereferenced.
    auto existing = [](auto* entity) -> auto& {
        if (!entity)
            throw std::logic_error("[InteractViewController] The match began without an entity that the HUD shows");
        return *entity;
    };
    InteractView& view = View();
    view.ButtonInventory->SetNotificationVisible(false);
    view.attackLinkableButton->Link(existing(game_.weaponInteractInfoEntity()));
    view.interactLinkableButton->Link(existing(game_.interactInfoEntity()));
    view.EditPlacementView->Link(existing(game_.gameModeEntity()));
    view.InteractObjectText->Link(existing(game_.interactInfoEntity()));
    view.InteractCrosshair->Link(existing(game_.interactInfoEntity()));
    view.ButtonTogglePerson->Link(existing(game_.playerEntity()));
    view.OnHisFeet->Link(existing(game_.playerEntity()));
    view.InboxNotifications->Link(existing(container_.inboxEntity()));
    weaponCrosshairHandler_.Initialize(*view.InteractCrosshair);
}

/// Tells players without a weapon why they cannot strike. They might think that the button is broken.
void InteractViewController::ExplainWhyNot() {
    const GameEntity* weapon = game_.weaponInteractInfoEntity();
    // The next weapon is in the player's hands a few frames after the last one broke.
    bool isArmed = EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, EEquipmentType::Weapon);
    if (IsIn(game_, {GameMode::Swimming})) bus_.Fire(SignalInfoMessage{"You cannot fight while you swim"});
    else if (!isArmed && weapon && !weapon->weaponInteractInfo() && !ToolForFocus(game_)) {
        // With a tool in hand and a weapon among the carried items, the text reads "A tool is not
        // a weapon. There is one in your inventory". With empty hands and no weapon carried it
        // reads "No weapon in hand. Craft or find one".
        bool carriesOne = std::ranges::any_of(EcsEquipmentUtils::CarriedItems(container_, containerItem_),
                                              [](const auto* item) { return item->hasWeapon(); });
        std::string why = ThingInHands(game_) ? "A tool is not a weapon. " : "No weapon in hand. ";
        bus_.Fire(SignalInfoMessage{why + (carriesOne ? "There is one in your inventory" : "Craft or find one")});
    }
}

void InteractViewController::Interact() { input_.CreateEntity().isInteract(true); }

void InteractViewController::OpenInventory() {
    SetInventoryNotificationVisible(false);
    fastMenuViewController_.OpenInventory(false);
}

void InteractViewController::OpenCraft() { fastMenuViewController_.OpenCraft(false); }

void InteractViewController::StartFastBuilding() {
    // A placement that is already running is left as it is, so a second click does not reset its
    // object type.
    if (!input_.hasPlacementMode()) input_.SetPlacementMode(EObjectType::None, std::nullopt);
}

void InteractViewController::SetStealthMode(bool stealthMode) {
    // The flag must be set before ShowJump, which reads it.
    isStealthy_ = stealthMode;
    ShowJump();
    View().ButtonStealth->SetPressed(stealthMode);
}

void InteractViewController::ShowWhatComesLater(bool shown) {
    // The edit button goes through SetOffered and not SetActive, because the next change of the
    // game mode would otherwise show it again.
    View().EditPlacementView->SetOffered(shown);
    View().ButtonStore->GetObject().SetActive(shown);
    View().ButtonMap->GetObject().SetActive(shown);
}
