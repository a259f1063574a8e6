// Signals for messages, prompts and panels on the screen.
#pragma once

#include "engine/math/math.h"
#include "model/records/hint_type.h"
#include "model/records/payment.h"
#include "model/records/purchase_types.h"
#include "model/signals/marks.h"
#include "model/uid.h"

class SignalBus;
class Sprite;

struct SignalAlert {
    std::string Message;
};
/// Shows a message in its own window, above all others.
void ShowAlert(SignalBus& bus, std::string message);

struct SignalConfirmation {
    enum class Color : int { Green, Red };

    std::string Message;
    std::function<void()> ExecuteAction;
    Color ButtonColor{};
    std::function<void()> CancelAction; // called if the player declines, or the window closes without an answer
};

struct SignalInfoMessage {
    std::string Message;
};

struct SignalShowNotification {
    std::string Message;
    bool IsOfLocation = false; // no longer shown once the player has left the location
};

/// A line of the log on the screen. If a waiting line has the same message, their counts are added up.
struct SignalDisplayLog {
    std::string Message;
    bool DisplayShadow = false;
    std::shared_ptr<const Sprite> Icon;
    int Count = 0; // replaces "{0}" in the message
};

struct SignalShowDialogPopup {
    std::string Description;
    std::function<void()> Complete;
    std::function<void()> CancelAction; // called if the text is interrupted; without it, the text is shown again later
};

/// A hint with a button that offers help.
struct SignalDisplayHint {
    std::string Message, ButtonText;
    EHintType Type{};
    std::optional<::CompleteActionSourceType> CompleteActionSourceType;
    int CoinPrice = 0;
    EIapSourceType IapSourceType{};
    std::function<void()> ExecuteAction;
    EObjectType ObjectType{};
    std::shared_ptr<const Sprite> Icon;
    Color IconColor{0, 0, 0, 0};
};

struct SignalAcceptHint {
    EHintType HintType{};

    FIELDS(SignalAcceptHint, HintType)
    static SignalMarks Marks() { return Analytics("hint_accepted").Rename("HintType", "type"); }
};

struct SignalDisplayConsent {
    std::function<void()> Accept, Refuse;
};

struct SignalShowItemInfo {
    Uid EntityUid; // empty if there is no such entity
    EObjectType ItemType{};
    Vector3 SlotWorldPosition;
};
struct SignalCloseItemInfo {};

struct SignalShowRepairItemInfo {
    Uid EntityUid;
    EObjectType ItemType{};
};
struct SignalShowImprovementItemInfo {
    Uid EntityUid;
    EObjectType ItemType{};
};

struct SignalShowConstructionInfo {
    ::Uid Uid;
    float Health = 0, MaxHealth = 0;
    Vector3 ScreenPosition;
};
struct SignalHideConstructionInfo {};

struct SignalShowLockedDoor {
    Uid DoorUid;
    EDoorType DoorType{};
};

struct SignalChangeStationMenuToUpgrade {};
struct SignalCannotExpandDuringCraft {
    EStationType StationType{};
};
struct SignalShowStationCraftQuantity {
    Uid StationUid;
    EObjectType ObjectTypeToCraft{};
};

struct SignalMarkerAdd {
    ::Uid Uid;
    Vector3 WorldPosition;
    ::Color Color;
};
struct SignalMarkerRemove {
    ::Uid Uid;
};
struct SignalMarkerUpdate {
    ::Uid Uid;
    Vector3 WorldPosition;
    int Followers = 0;
};

struct SignalMainMenuOpen {};
