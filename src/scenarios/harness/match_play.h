// A match as its player plays it: the steps of which scenarios are made. All input goes the way of a touch, through the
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

/// What must hold of a group of entities; the parts that are left out ask nothing.
template <class TEntity>
struct EntityMatch {
    std::string name;
    Group<TEntity> group;
    std::function<bool(const TEntity&)> filter = {}; // who counts
    std::optional<size_t> count = {};
    std::function<bool(const TEntity&)> match = {}; // of each one
    float timeout = 2;
};

class PlayTest : public UiTest {
public:
    // --- from a cold start into a match ---

    /// In the location that is the scene of that name.
    void Load(const std::string& location);
    /// In the location that the game itself chooses.
    void LoadAfterLocationBinding();
    /// Against the waves, in a location of its own.
    void LoadWaveMode(const std::string& location = "WaveModeTestLocation");
    void LoadMenu();

    // --- moving and looking; a walk goes on until the next of these ---

    void FakeMoveForward() { Move(Vector2{0, 1}); }
    void FakeMoveBackward() { Move(Vector2{0, -1}); }
    void FakeMoveLeft() { Move(Vector2{-1, 0}); }
    void FakeMoveRight() { Move(Vector2{1, 0}); }
    void FakeMoveStop() { Move(Vector2{}); }
    /// One drag over the screen, in pixels.
    void FakeTouchUp(float delta) { Drag({0, delta}); }
    void FakeTouchDown(float delta) { Drag({0, -delta}); }
    void FakeTouchLeft(float delta) { Drag({-delta, 0}); }
    void FakeTouchRight(float delta) { Drag({delta, 0}); }
    /// At once, over the shoulder.
    void LookAt(const Vector3& point);
    void LookAt(const GameEntity& character);
    void SetPlayerPosition(const Vector3& position);
    /// All enemies go, until others come. And gives it a second, or as long as said.
    void DestroyZombies(float seconds = 1);

    // --- buttons ---

    using UiTest::Press;
    /// And gives it a second.
    void Press(const std::string& buttonName);
    /// And gives it a second too.
    void Click(const Component& control);
    void Interact();
    /// And waits until what it began to search is searched.
    void InteractWithContainer();
    /// The weapon's button, held for a moment.
    void Attack(float seconds = 0.3f);

    // --- the player's things, through their window ---

    void OpenInventory();
    void Close();
    void InventoryHasItem(int cell, EObjectType type, int count);
    void EquipmentHasItem(EObjectType type);
    void PressInventoryItem(EObjectType type);
    void PressInventoryCell(int cell);
    /// From his own things.
    void OpenPerks();

    // --- what he pays ---

    static int Coins();
    void SetPlayerCoins(int coins);
    void SetPlayerSurvivalPoints(int points);
    void OpenStore();
    /// In the store that is open.
    void PressBuy(EProductName product);
    /// Something can be had at once, for coins, a video or survival points: takes the first of these that is offered.
    void InteractWithActionView();
    /// Buys what is offered to those who are short of it, and waits until it has come.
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

    /// Waits until no such view is shown.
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
    /// The lines that tell what has just happened, as in "+2 WOOD;".
    std::string GameLog();

    /// Whatever has happened so far is safe on the disk.
    void GameStored();

    /// Before the player, or behind him.
    Vector3 InFront(float distance);
    static GameContext& GameWorld();
    GameEntity& Player();

protected:
    // --- for `SubstituteResources` ---

    /// A new player whom nobody teaches, offers, asks or tells anything; nothing is read or written. Ads load.
    static void StartAfresh();
    /// The same with real files.
    static void StartUndisturbed();
    /// Else no story begins by itself. Said before the start.
    static void PlayMissions(const std::string& table);
    static void KeepStateInMemory();
    static void DisableAppReview();
    static void MakeTutorialCompleted();
    /// "Loaded": ads come after two seconds; "Fail": there are none, as on a desk.
    static void AdsEndAs(std::string_view state);

protected:
    /// For who plays frame by frame.
    void HoldStick(const Vector2& velocity);

private:
    void LoadMatch(const std::string& menuOption);
    void Move(const Vector2& velocity);
    void Drag(const Vector2& delta);
    Canvas* FindCanvas(bool projectScope);

    std::array<Ref<Canvas>, 2> canvases_; // of the match and of the program, as long as they are shown
    Ref<MoveView> stick_;
};
