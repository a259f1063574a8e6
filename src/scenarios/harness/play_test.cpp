/*
 * Drives the game from its splash screen through the menu into a match, and offers the basic steps
 * of play there. Load names the location first and then shares LoadMatch with
 * LoadAfterLocationBinding, because the replacement has to be registered before the program starts
 * and creates its services. The helpers at the end also register replacements, so they belong in
 * an override of SubstituteResources.
 */
#include "scenarios/harness/play_test.h"

#include "characters/player/player_view.h"
#include "model/signals/progress.h"
#include "scenarios/harness/doubles.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/stick.h"
#include "ui/hud/touchpad.h"
#include "ui/menu/menu_windows.h"

// --- from a cold start into a match ---

void PlayTest::Load(const std::string& location) {
    Step step(*this, Format("Load({0})", location));
    ResourceSubstitute::ReplaceSubstitute<ILocationSceneNameProvider>(std::make_shared<Mock::GameSceneNameProvider>(location));
    LoadMatch();
}

void PlayTest::LoadAfterLocationBinding() {
    Step step(*this, "LoadAfterLocationBinding");
    LoadMatch();
}

void PlayTest::LoadMenu() {
    Step step(*this, "LoadMenu");
    Game().Start();
    WaitUntil([&] { return InScenes().FindObject("SplashView"); }, 7, "ObjectAppeared(SplashView)");
    Pause(3);
    AssertUiViewActive<MainMenuView>(false, 3);
}

void PlayTest::LoadMatch() {
    LoadMenu();
    Press("[Menu] - Survival");
    Pause(3);
    PlayerExists(10, "PlayerExists");
    Pause(5);
}

// --- moving and looking ---

void PlayTest::Move(const Vector2& velocity) {
    AssertUiViewActive<MoveView>().Velocity = velocity;
    Frame();
}

void PlayTest::Drag(const Vector2& delta) {
    PointerEvent event;
    event.delta = delta;
    AssertUiViewActive<TouchpadView>().OnDrag(event);
    Frame();
}

void PlayTest::SetPlayerPosition(const Vector3& position) {
    // Without a player in the scenes nothing moves and nothing is reported, but the frame is still
    // made.
    if (auto* player = InScenes().FindFirst<PlayerView>()) player->GetTransform().Position(position);
    Frame();
}

// --- buttons ---

void PlayTest::Press(const std::string& buttonName) {
    // The qualified name is needed: a plain Press would call this method again without end. The
    // extra second gives the game time to react to the button.
    UiTest::Press(buttonName);
    Pause(1);
}

void PlayTest::Interact() {
    Step step(*this, "Interact");
    AssertUiViewActive<InteractView>().interactLinkableButton->ButtonInteract->onClick.Notify();
}

// --- seeing ---

void PlayTest::PlayerExists(float timeout, const std::string& conditionName) {
    AssertEntityMatch<GameEntity>({.name = conditionName, .group = GameWorld().GetGroup(GameMatcher::Player()), .count = 1,
                                   .match = [](auto& player) { return !player.isDestroyed(); }, .timeout = timeout});
}

void PlayTest::GameStored() {
    int stored = 0;
    // Declared after the counter, so it is destroyed before the counter to which its handler
    // refers.
    auto heard = SceneServices().Resolve<SignalBus>().Subscribe<SignalGameStored>([&](auto&) { stored++; });
    WaitUntil([&] { return stored == 2; }, 30, "GameStored"); // the first one may have begun before
}

GameEntity& PlayTest::Player() {
    GameEntity* player = GameWorld().playerEntity();
    // Fail throws, so the line below is reached only with a player.
    if (!player) Fail("There is no player");
    return *player;
}

Canvas* PlayTest::FindCanvas(bool projectScope) {
    for (Canvas* canvas : InScenes().FindAll<Canvas>()) {
        const std::string& name = canvas->GetObject().Name();
        auto has = [&](std::string_view part) { return name.find(part) != std::string::npos; };
        // Tutorial and debug canvases are skipped in both scopes. Of the others, a name with
        // "Project" matches when projectScope is true, and a name without it when projectScope is
        // false.
        if (!has("Tutorial") && !has("DebugCanvas") && has("Project") == projectScope) return canvas;
    }
    return nullptr;
}

// --- for `SubstituteResources` ---

void PlayTest::StartAfresh() {
    KeepStateInMemory();
    ResourceSubstitute::AddSubstitute<IPlayerPrefsManager>(std::make_shared<InMemoryPlayerPrefsManager>());
    StartUndisturbed();
}

// Leaves the storage services alone, unlike StartAfresh, so a scenario that starts this way can
// find its state again after Restart.
void PlayTest::StartUndisturbed() {
    ResourceSubstitute::AddSubstitute<IStartOffersService>(std::make_shared<Mock::StartOffersService>());
    DisableAppReview();
    MakeTutorialCompleted();
}

void PlayTest::KeepStateInMemory() {
    ResourceSubstitute::AddSubstitute<IGeneralStateDao>(std::make_shared<Mock::InMemoryGeneralStateDao>());
    ResourceSubstitute::AddSubstitute<ILocationStateDaoHolder>(std::make_shared<Mock::ReadOnlyLocationStateDaoHolder>());
}

void PlayTest::DisableAppReview() {
    ResourceSubstitute::AddSubstitute<IAppReviewPlatformWrapper>(std::make_shared<EmptyAppReviewWrapper>());
    ResourceSubstitute::AddSubstitute<IAppReviewService>(std::make_shared<Mock::AppReviewService>());
}

void PlayTest::MakeTutorialCompleted() {
    ResourceSubstitute::AddSubstitute<ITutorialService>(std::make_shared<Mock::TutorialServiceCompleted>());
}
