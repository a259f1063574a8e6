// The steps of which scenarios are made: start a match and play it. Input takes the same way as a touch, through the
// views and buttons on the screen.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/controls.h"
#include "engine/data/text.h"
#include "engine/ecs/group.h"
#include "model/records/keys.h"
#include "model/records/purchase_types.h"
#include "scenarios/harness/scripted_play.h"

class GameContext;
class GameEntity;
class MoveView;

/// Conditions for a group of entities. Fields that are left out are not checked.
template <class TEntity>
struct EntityMatch {
    std::string name;
    Group<TEntity> group;
    std::function<bool(const TEntity&)> filter = {}; // which entities count
    std::optional<size_t> count = {};
    std::function<bool(const TEntity&)> match = {}; // must hold for each of them
    float timeout = 2;
};

class PlayTest : public UiTest {
public:
    // --- from a cold start into a match ---

    /// Starts a survival match in the scene of that name, with a new player. Only the location continues from a save.
    void Load(const std::string& location);
    /// Starts or continues a survival match in the location that the game itself chooses.
    void LoadAfterLocationBinding();
    void LoadWaveMode(const std::string& location = "WaveModeTestLocation");
    void LoadMenu();

    // --- moving and looking; a walk goes on until the next call of these ---

    void FakeMoveForward() { Move(Vector2{0, 1}); }
    void FakeMoveBackward() { Move(Vector2{0, -1}); }
    void FakeMoveLeft() { Move(Vector2{-1, 0}); }
    void FakeMoveRight() { Move(Vector2{1, 0}); }
    void FakeMoveStop() { Move(Vector2{}); }
    /// Drags a finger over the screen once, by `delta` pixels.
    void FakeTouchUp(float delta) { Drag({0, delta}); }
    void FakeTouchDown(float delta) { Drag({0, -delta}); }
    void FakeTouchLeft(float delta) { Drag({-delta, 0}); }
    void FakeTouchRight(float delta) { Drag({delta, 0}); }
    /// Turns the player at once, so that the camera over the shoulder sees the point.
    void LookAt(const Vector3& point);
    void LookAt(const GameEntity& character);
    void SetPlayerPosition(const Vector3& position);
    /// Removes the enemies that are there now, then waits.
    void DestroyZombies(float seconds = 1);

    // --- buttons ---

    using UiTest::Press;
    /// Presses the button, then waits 1 s.
    void Press(const std::string& buttonName);
    /// Presses the control, then waits 1 s.
    void Click(const Component& control);
    void Interact();
    /// Presses the use button and waits until the container has been searched.
    void InteractWithContainer();
    /// Holds the attack button.
    void Attack(float seconds = 0.3f);

    // --- the player's items, through their windows ---

    void OpenInventory();
    void Close();
    void InventoryHasItem(int cell, EObjectType type, int count);
    void EquipmentHasItem(EObjectType type);
    void PressInventoryItem(EObjectType type);
    void PressInventoryCell(int cell);
    /// Opens the perks from the inventory.
    void OpenPerks();

    // --- paying ---

    static int Coins();
    void SetPlayerCoins(int coins);
    void SetPlayerSurvivalPoints(int points);
    void OpenStore();
    /// Buys a product in the open store. Scrolls to it first.
    void PressBuy(EProductName product);
    /// Takes the first way to pay that the window offers: coins, a video or survival points.
    void InteractWithActionView();
    /// Buys the offer that appears when the player is short of something, and waits for the delivery.
    void InteractWithFrictionlessIapView();
    /// Declines the next offer.
    void CloseIapView();

    // --- seeing ---

    /// Waits until exactly one view of that class is shown, on the canvas of the match or on that of the program.
    template <class T>
    T& AssertUiViewActive(bool projectScope = false, float timeout = 2) {
        T* shown = nullptr;
        WaitUntil(
            [&] {
                Canvas* canvas = FindCanvas(projectScope);
                auto views = canvas ? canvas->GetObject().GetAllInChildren<T>() : std::vector<T*>();
                shown = views.size() == 1 ? views.front() : nullptr;
                return shown != nullptr;
            },
            timeout, Format("Active view({0})", NameOf(IdOf<T>)));
        return *shown;
    }

    /// Waits until no view of that class is shown.
    template <class T>
    void AssertUiViewInactive(float timeout = 2) {
        WaitUntil([&] { return InScenes().FindAll<T>().empty(); }, timeout,
                  Format("Inactive view({0})", NameOf(IdOf<T>)));
    }

    template <class TEntity>
    void AssertEntityMatch(EntityMatch<TEntity> expected) {
        struct Condition final : ICondition {
            explicit Condition(EntityMatch<TEntity>& expected) : expected(expected) {}
            bool Satisfied() override {
                size_t count = 0;
                bool match = true;
                for (const TEntity* entity : expected.group) {
                    if (expected.filter && !expected.filter(*entity)) continue;
                    count++;
                    match = match && (!expected.match || expected.match(*entity));
                }
                if (expected.count && count != *expected.count)
                    reason = Format("Unexpected count case, actual count: {0}", count);
                else reason = match ? "" : "Unexpected entity match case";
                return reason.empty();
            }
            std::string Text() const override { return Format("EntityMatch({0} : {1})", expected.name, reason); }
            EntityMatch<TEntity>& expected;
            std::string reason;
        } condition(expected);
        WaitFor(condition, expected.timeout);
    }
    void PlayerExists(float timeout, const std::string& conditionName);
    /// The lines of the log on the HUD, such as "+2 WOOD;".
    std::string GameLog();

    /// Waits until everything up to now is saved on disk.
    void GameStored();

    /// Returns a point in front of the player, or behind them for a negative distance.
    Vector3 InFront(float distance);
    static GameContext& GameWorld();
    GameEntity& Player();

protected:
    // --- for `SubstituteResources` ---

    /// Starts as a new player, without lessons, offers, missions or requests for a review. Ads load. Nothing is read
    /// from disk or written to it.
    static void StartAfresh();
    /// Like `StartAfresh`, but with real files.
    static void StartUndisturbed();
    /// Lets missions of that table begin by themselves. Without this call, no mission does. Call it before the match
    /// starts.
    static void PlayMissions(const std::string& table);
    static void KeepStateInMemory();
    static void DisableAppReview();
    static void MakeTutorialCompleted();
    /// "Loaded": ads come after 2 s. "Fail": there are no ads, as on a desktop computer.
    static void AdsEndAs(std::string_view state);

protected:
    /// Moves the stick without making a frame, for scenarios that play frame by frame.
    void HoldStick(const Vector2& velocity);

private:
    void LoadMatch(const std::string& menuOption);
    void Move(const Vector2& velocity);
    void Drag(const Vector2& delta);
    Canvas* FindCanvas(bool projectScope);

    std::array<Ref<Canvas>, 2> canvases_; // of the match and of the program, while they are shown
    Ref<MoveView> stick_;
};
