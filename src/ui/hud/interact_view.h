// The HUD's buttons.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/availability_buttons.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "model/screen/player_controls.h"
#include "services/analytics/analyticable.h"
#include "ui/hud/crosshair.h"
#include "ui/hud/inbox.h"
#include "ui/hud/interact_info_views.h"
#include "world/tutorial_info.h"

struct IFastMenuViewController;
struct IIconsDatabase;
class InputContext;
struct ITravelService;
class TouchpadViewController;

// The controller raises the dot when an item arrives and clears it when the player opens the
// inventory; the view itself keeps no state beyond the dot's visibility.
class InventoryButtonView final : public UiView {
public:
    // The leading colons are needed because the member has the same name as its type.
    Ref<::Button> Button;
    Ref<SceneObject> Notifications; // a dot that says that something is new
    void SetNotificationVisible(bool visible) { Notifications->SetActive(visible); }
    DERIVED_FIELDS(InventoryButtonView, UiView, (Button, Near()), (Notifications, Required()))

protected:
    void OnLinked() override { SetNotificationVisible(false); }
};

// Combines two independent states: pressed, which the controller sets with the stealth mode, and
// available, which the inner button holds. A touch does not toggle isPressed_ itself; the
// controller passes it on as input, and the button changes when SetStealthMode is called.
class StealthButtonView final : public UiView {
public:
    void SetPressed(bool pressed);
    void SetAvailable(bool available);
    /// Only reacts while the button is available.
    Subscription SubscribeOnPressed(std::function<void()> action);
    Button& GetButton() const { return button->GetButton(); }
    DERIVED_FIELDS(StealthButtonView, UiView, colorDefault, colorPressed, (button, Near()),
                   (pressedOutline, Required()))

protected:
    void OnLinked() override { ProcessState(); }

private:
    void ProcessState();

    Color colorDefault, colorPressed;
    Ref<AButtonAvailableOrNot> button;
    Ref<SceneObject> pressedOutline;
    bool isPressed_ = false;
};

/// Switches between first and third person.
class TogglePersonButtonView final : public ListeningUiView<GameEntity>,
                                     public IFirstPersonListener,
                                     public IFirstPersonRemovedListener {
public:
    Ref<Button> button;
    // First person is a component that is present or absent, so gaining and losing it arrive as
    // two separate events, and both interfaces are needed.
    void OnFirstPerson(GameEntity&) override { SetFirstPerson(true); }
    void OnFirstPersonRemoved(GameEntity&) override { SetFirstPerson(false); }
    // Keeps the last look, since Listen draws the state of the next player anyway.
    void Reset() override {}
    DERIVED_FIELDS(TogglePersonButtonView, LinkableUiView, colorDefault, colorPressed, (button, Near()),
                   (pressedOutline, Required()))

protected:
    void Listen(GameEntity& player) override;

private:
    void SetFirstPerson(bool firstPerson);

    Color colorDefault, colorPressed;
    Ref<SceneObject> pressedOutline;
};

/// Lets the player choose a construction and move it.
class EditPlacementLinkableView final : public ListeningUiView<GameEntity>, public IGameModeListener {
public:
    // OnGameMode shows at most one of these: ButtonClose while the player chooses, and otherwise
    // ButtonEdit if it is offered.
    Ref<Button> ButtonEdit, ButtonClose;
    Ref<SceneObject> TextEditObjectPlace;
    Ref<SceneObject> Attack; // hidden while the player chooses, because a click then takes the construction
    /// Hides `ButtonEdit` during the tutorial. Its icon is a hand, and beginners are told to tap another hand.
    void SetOffered(bool offered);
    // Listen and SetOffered call this too, so the rules for what is visible stay in one place. It
    // must not assume that the mode has really changed.
    void OnGameMode(GameEntity& entity, GameMode mode) override;
    void Reset() override {}
    DERIVED_FIELDS(EditPlacementLinkableView, LinkableUiView, (ButtonEdit, Required()), (ButtonClose, Required()),
                   (TextEditObjectPlace, Required()), (Attack, Required()))

protected:
    void Listen(GameEntity& entity) override;

private:
    // Starts as true, so that the button is offered when no tutorial withdraws it.
    bool isOffered_ = true;
};

/// The attack button, with the weapon in hand or the tool for the object in focus. It shows the icon, the durability
/// and the time until the next blow.
class AttackLinkableButton final : public ListeningUiView<GameEntity>,
                                   public IWeaponInteractInfoListener,
                                   public IInteractInfoListener {
public:
    Ref<Image> ImageIcon, ImageIconUnavailable;
    Ref<SceneObject> BareHand;           // shown without a weapon or tool
    Ref<SceneObject> DurabilityElements; // some buttons have none
    Ref<Image> ImageFillDurability, ImageFillReload;
    Ref<Button> ButtonInteract;

    Subscription OnInteractHeld(std::function<void(bool)> action);
    void OnWeaponInteractInfo(GameEntity&, const std::optional<InteractInfo>& value) override {
        Follow(weapon_, value);
    }
    void OnInteractInfo(GameEntity&, const std::optional<InteractInfo>& value) override { Follow(focus_, value); }
    void Reset() override;
    DERIVED_FIELDS(AttackLinkableButton, LinkableUiView, (ImageIcon, Required()), (ImageIconUnavailable, Required()),
                   (BareHand, Required()), DurabilityElements, (ImageFillDurability, Required()),
                   (ImageFillReload, Required()), (ButtonInteract, Near()))

protected:
    void Listen(GameEntity& entity) override;

private:
    // The argument known must be the member weapon_ or focus_ and not a copy, because the redraw
    // reads the members. A value equal to the stored one is ignored, so repeated notifications
    // cost no redraw.
    void Follow(std::optional<InteractInfo>& known, const std::optional<InteractInfo>& value);
    void Draw(EObjectType thing, float durability, float reload);
    // Shows either the icons or the bare hand, never both. DurabilityElements is skipped where the
    // button has none.
    void SetShown(bool shown);

    Needed<IIconsDatabase> iconsDatabase_{this};
    Needed<GameContext> game_{this};
    // The last values received. Each is stored even when the other decides the look, as happens to
    // the focus while a weapon is in hand.
    std::optional<InteractInfo> weapon_, focus_;
};

/// Hidden while the player is down and cannot use anything.
class WhileOnHisFeet final : public ListeningUiView<GameEntity>,
                             public IPlayerKnockedListener,
                             public IPlayerKnockedRemovedListener {
public:
    void OnPlayerKnocked(GameEntity&) override { group->Show(false); }
    void OnPlayerKnockedRemoved(GameEntity&) override { group->Show(true); }
    // Shows the group, so that a player who was down does not leave the buttons hidden for the
    // next one; Listen then applies that player's own state.
    void Reset() override { group->Show(true); }
    DERIVED_FIELDS(WhileOnHisFeet, LinkableUiView, (group, Near()))

protected:
    void Listen(GameEntity& player) override;

private:
    Ref<CanvasGroup> group;
};

/// The buttons that all modes share.
class AInteractView : public UiView {
public:
    Ref<AttackLinkableButton> attackLinkableButton;
    /// A click attacks once, a held button keeps attacking. A finger on the button can still turn the camera.
    void ConnectAttack(InputContext& input, TouchpadViewController& touchpad, Subscriptions& subscriptions);
    DERIVED_FIELDS(AInteractView, UiView, (attackLinkableButton, Near()))
};

// Holds references and little behaviour of its own. InteractViewController subscribes to the
// buttons, links the nested views to their entities and switches what is visible.
class InteractView final : public Extends<AInteractView, IAnalyticable, IVzUiSoundPlayable> {
public:
    Ref<InteractLinkableText> InteractObjectText;
    Ref<InteractLinkableCrosshair> InteractCrosshair;
    Ref<InteractLinkableButton> interactLinkableButton;
    Ref<InventoryButtonView> ButtonInventory;
    Ref<EditPlacementLinkableView> EditPlacementView;
    Ref<Button> ButtonDiary;
    Ref<TogglePersonButtonView> ButtonTogglePerson;
    Ref<InboxNotificationsView> InboxNotifications;
    Ref<Button> ButtonCraft, ButtonJump;
    Ref<StealthButtonView> ButtonStealth;
    Ref<Button> ButtonInGameMenu, ButtonStore, buttonFastBuilding, ButtonMap;
    Ref<WhileOnHisFeet> OnHisFeet;

    std::vector<AnalyticControl> AnalyticControls() override {
        return {{ButtonInventory->Button.Get(), "open_inventory"}};
    }
    DERIVED_FIELDS(InteractView, AInteractView, (InteractObjectText, Near()), (InteractCrosshair, Near()),
                   (interactLinkableButton, Near()), (ButtonInventory, Near(), UiSound()), (EditPlacementView, Near()),
                   (ButtonDiary, Part(), UiSound()), (ButtonTogglePerson, Near()), (InboxNotifications, Near()),
                   (ButtonCraft, Part(), UiSound()), (ButtonJump, Part()), (ButtonStealth, Near()),
                   (ButtonInGameMenu, Part(), UiSound()), (ButtonStore, Part(), UiSound()),
                   (buttonFastBuilding, Part(), UiSound()), (ButtonMap, Part(), UiSound()), (OnHisFeet, Near()))
};

// Connects the buttons to the game and lets other code control them through small interfaces.
// Visibility has several sources: the tutorial decides on editing, the store and the map, while
// canJump_ and isStealthy_ together decide on the jump button. A new rule for a button has to be
// combined with the existing one, as ShowJump does, because two plain SetActive calls would
// overwrite each other.
class InteractViewController final
    : public Extends<UiController<InteractView>, IInteractViewController, IInitializable, IUiInitializable,
                     ITutorialRelatedObject, IStealthModeController, IHudButtons> {
public:
    void Initialize() override;
    void InitializeUi() override;
    void HandleStartTutorial() override { ShowWhatComesLater(false); }
    void HandleCompleteTutorial() override { ShowWhatComesLater(true); }

    void SetInventoryNotificationVisible(bool visible) override {
        View().ButtonInventory->SetNotificationVisible(visible);
    }
    void SetStealthMode(bool stealthMode) override;
    void SetStealthButtonState(bool enable) override { View().ButtonStealth->SetAvailable(enable); }

    void Interact() override;
    void OpenInventory() override;
    void OpenCraft() override;

    void SetButtonFastBuildingVisible(bool visible) { View().buttonFastBuilding->GetObject().SetActive(visible); }
    /// The button is always hidden while the player sneaks.
    void SetButtonJumpVisible(bool visible) {
        // The wish is stored and not applied directly, because it may arrive while the player
        // sneaks.
        canJump_ = visible;
        ShowJump();
    }
    void SetButtonStealthModeVisible(bool visible) { View().ButtonStealth->GetObject().SetActive(visible); }

private:
    void ExplainWhyNot();
    void StartFastBuilding();
    void ShowWhatComesLater(bool shown);
    // Must run after each change of canJump_ or isStealthy_. With canJump_ true, sneaking hides
    // the button and leaving stealth shows it again; if SetButtonJumpVisible(false) came in the
    // meantime, it stays hidden.
    void ShowJump() { View().ButtonJump->GetObject().SetActive(canJump_ && !isStealthy_); }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    SignalBus& bus_ = Need();
    IWeaponCrosshairHandler& weaponCrosshairHandler_ = Need();
    TouchpadViewController& touchpadViewController_ = Need();
    IFastMenuViewController& fastMenuViewController_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    ITravelService& travelService_ = Need();
    bool canJump_ = true, isStealthy_ = false;
    // Owns the handlers from Initialize. They capture this controller, so they must end no later
    // than it does.
    Subscriptions subscriptions_;
};
