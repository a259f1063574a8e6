// Random play: touches, trips, fights and deaths in any order. Afterwards the player must still be able to play, and
// own the same items.
//
//     PLAY_SECONDS=600 build/release/scenarios_tests --gtest_filter='AnyPlayer*'
//
// plays one life after another for ten minutes; `PLAY_SEED=7` begins with the seventh. A life that fails is repeated
// with fewer and fewer actions, until only those remain that cause the fault.

#include "scenarios/harness/journey.h"

#include "engine/loading/loading_progress.h"
#include "engine/math/random.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/camera.h"
#include "engine/windows/windows_controller.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/interact_info.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "model/travel.h"
#include "places/location_settings.h"
#include "player/player_services.h"
#include "train/locomotive_service.h"
#include "train/travel_service.h"
#include "ui/hud/danger_panels.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/store/purchase_windows.h"
#include "ui/store/store_window.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

#include <chrono>
#include <random>
#include <sys/mman.h>

namespace {

// Plays random lives from seeds, each in a process of its own, and reports those that end in a
// fault. Live starts a life, Play chooses or repeats its actions, and Do carries them out. Actions
// and fault lie in shared memory, so they outlast a crash. Check and Return, mixed in at fixed
// places, test that the player can still walk, look, strike, open windows and keep items. After a
// fault, Shorten runs Live again with parts of the plan left out, which works because an action
// holds all the random values it needs.
ENUM(EDeed, Touch, Escape, Approach, Grow, Use, Build, Buy, Strike, Meet, Night, Die, Travel, Waves, Leave, Check,
     Return)

/// One action. A plain structure, so that another process can read it after a crash.
struct Deed {
    EDeed kind{};
    float from[2] = {}, to[2] = {}; // pixels
    float other[2] = {};            // where a second finger taps in the same frames; none if 0
    float seconds = 0;              // how long the finger stays down
    // One random number, from which the actions take several decisions by remainder and quotient.
    // It is stored here and not drawn while the action runs, so a repeated plan decides the same
    // way.
    int choice = 0;
    // Serves the report alone. A repeated touch goes to the stored pixels, whatever lies there by
    // then.
    char met[100] = {}; // the control under the finger

    std::string Text() const {
        if (kind != EDeed::Touch) return Format("{0} {1}", kind, choice);
        std::string text = Format("Touch {0} at {1}, {2} to {3}, {4} for {5} s", static_cast<const char*>(met), from[0],
                                  from[1], to[0], to[1], seconds);
        return other[0] ? text + Format(", and {0}, {1} with another finger", other[0], other[1]) : text;
    }
};

// Lies in shared memory and therefore holds arrays of fixed size instead of pointers. The deeds
// have room for 600 actions; a random life uses at most 360, and shortening only makes a plan
// smaller.
struct Life {
    uint32_t seed = 0;
    int planned = 0, lived = 0; // actions; without a plan they are random
    float seconds = 0;
    Deed deeds[600];
    // An empty text means that the life went well.
    char fault[3000] = {};
};

class AnyPlayer : public JourneyTest {
protected:
    void SubstituteResources() override {
        PlayMissions("BaseGameLoop/Quest/WaitingStory_MissionGraphBase");
        StartUndisturbed();
        longestScenario_ = 100'000;
    }
    // Each life gets a new folder, so it cannot find what an earlier life has saved.
    std::filesystem::path DataFolder() override { return home_->Path(); }

    /// Plays the plan, or `Deeds` random actions.
    const Life& Live(uint32_t seed, const std::vector<Deed>& plan = {}) {
        // This writes into the shared memory behind the reference and clears the actions and the
        // fault of the life before. Callers that still need those must have copied them.
        life_ = Life();
        life_.seed = seed;
        // An empty plan gives 0 here, which Play takes as a request for random actions.
        life_.planned = static_cast<int>(plan.size());
        std::ranges::copy(plan, life_.deeds);
        End();
        // The folder is replaced before the other process starts, so both know the same path.
        home_.emplace();
        int status = StatusOf([this] {
            alarm(600); // ends a game that hangs
            // Silences the process of the game alone; the reports are printed by the process that
            // called it.
            if (!std::getenv("PLAY_ALOUD")) std::ignore = std::freopen("/dev/null", "w", stdout);
            try {
                Play();
            } catch (const std::exception& fault) {
                // The fault comes first and the situation follows on new lines, because Kind
                // compares first lines only.
                Note(fault.what() + State());
                if (std::getenv("PLAY_ALOUD"))
                    for (auto& message : Logged()) std::printf("%s\n", message.text.c_str());
            }
        });
        // A crash or the alarm throws no exception, so the fault is written from outside. A text
        // that the game's process has already noted says more and is kept.
        if (status && !life_.fault[0]) Note(Format("The game ended with status {0}", status));
        return life_;
    }

    /// Removes actions as long as the fault still occurs without them.
    std::vector<Deed> Shorten(std::vector<Deed> deeds) {
        // Fault and seed are copied first, since each call of Live overwrites life_. It must still
        // hold the life that failed.
        std::string fault = Kind(life_);
        uint32_t seed = life_.seed;
        // Tries to leave out large parts first, then parts half as long. With 8 actions the parts
        // are 4, 2 and 1 long. Length 1 is repeated until a whole pass removes nothing, because an
        // action may become needless once a later one is gone.
        for (size_t part = std::max<size_t>(deeds.size() / 2, 1);; part = std::max<size_t>(part / 2, 1)) {
            bool shorter = false;
            for (size_t start = 0; start < deeds.size();) {
                std::vector<Deed> less(deeds.begin(), deeds.begin() + start);
                // Takes everything except the actions from start to start + part. The last part
                // may be shorter, hence the minimum.
                less.insert(less.end(), deeds.begin() + std::min(start + part, deeds.size()), deeds.end());
                // An empty plan must not be tried, because Live would play random actions instead.
                // The kind of fault must be the same, or the search could slip to a different
                // fault.
                if (!less.empty() && Kind(Live(seed, less)) == fault) {
                    deeds = std::move(less);
                    // After a removal start stays where it is, as the following actions have moved
                    // up to it. Otherwise this part is needed and is skipped.
                    shorter = true;
                } else start += part;
            }
            if (part == 1 && !shorter) return deeds;
        }
    }

    // Reduces a fault to its first line without digits, so that places and counts may differ
    // between two runs. "Two items are in one slot, 3" and the same with 7 are one kind.
    static std::string Kind(const Life& life) {
        std::string kind = life.fault;
        kind = kind.substr(0, kind.find('\n'));
        // The letter is unsigned because isdigit is undefined for negative values, which a plain
        // char can have outside ASCII.
        std::erase_if(kind, [](unsigned char letter) { return std::isdigit(letter); });
        return kind;
    }

private:
    // With these numbers a life is checked after 60, 120, 180, 240 and 300 actions and ends with
    // Return as number 360. Deeds must not exceed the room in Life.
    static constexpr int Deeds = 360, Stretch = 60;

    // Copies at most 2999 characters. The last byte stays zero from the reset in Live and ends a
    // text that is cut off.
    void Note(const std::string& fault) { std::strncpy(life_.fault, fault.c_str(), sizeof life_.fault - 1); }

    void Play() {
        random_.seed(life_.seed);
        // The random numbers of the game begin with the seed too, not just the choice of actions.
        SystemRandomProvider::FirstSeed = life_.seed;
        if (life_.seed % 9 == 0) { // the clearing of the lessons, to which no trip leads back
            // A copy of the table is changed and put in its place before the first scene loads.
            // This concerns seeds 9, 18, 27 and so on.
            Json scenes = *Game().engine.resources.Load("tables/LocationSceneBase");
            scenes.Set("startLocation", "StartingZone");
            ResourceSubstitute::AddSubstitute(Tables::FromJson<ILocationSceneBase>(scenes));
        }
        LoadScene(SceneNames::MENU);
        GoOn();
        int last = life_.planned ? life_.planned : Deeds;
        while (life_.lived < last) {
            // The action is counted before it is carried out, so after a crash the one that caused
            // it is among the first `lived` deeds. It also means that Choose sees 1 for the first
            // action.
            Deed& deed = life_.deeds[life_.lived++];
            if (!life_.planned) deed = Choose();
            Do(deed);
            life_.seconds = earlier_ + Game().engine.clock.UnscaledTime();
            // An error that the game merely logs is a fault as well. Asking after each action ties
            // it to the action that led to it.
            if (auto errors = LoggedErrors(); !errors.empty()) Fail("In the log: " + errors.front());
        }
    }

    // --- choosing an action ---

    float Chance() { return std::uniform_real_distribution<float>()(random_); }
    // The vector must not be empty, since its size is the divisor.
    template <class T>
    T& Any(std::vector<T>& all) {
        return all[random_() % all.size()];
    }

    Deed Choose() {
        // The first trip depends on the seed, so that neighbouring seeds begin in different
        // places: 5 leads to place 5 of the list in Depart, the laboratory. Seeds divisible by 4
        // set out with an empty tank and then go on to wave mode.
        if (life_.lived == 1) return {.kind = EDeed::Travel, .choice = static_cast<int>(life_.seed)};
        if (life_.lived == 2 && life_.seed % 4 == 0) return {.kind = EDeed::Waves};
        // The fixed actions are asked for in this order because 360 is also a multiple of 60, and
        // the last action must be Return, not Check.
        if (life_.lived == Deeds) return {.kind = EDeed::Return};
        if (life_.lived % Stretch == 0) return {.kind = EDeed::Check};
        int choice = static_cast<int>(random_() % 1000);
        float dice = Chance();
        // Each share is taken off the dice until it falls below zero. With 0.10, Approach leaves
        // 0.05, Escape leaves 0.01 and Grow makes it negative, so Grow is chosen. The shares add
        // up to 0.285.
        for (auto [kind, often] : std::initializer_list<std::pair<EDeed, float>>{{EDeed::Approach, 0.05f},
                                                                                 {EDeed::Escape, 0.04f},
                                                                                 {EDeed::Grow, 0.02f},
                                                                                 {EDeed::Use, 0.04f},
                                                                                 {EDeed::Build, 0.02f},
                                                                                 {EDeed::Buy, 0.02f},
                                                                                 {EDeed::Strike, 0.03f},
                                                                                 {EDeed::Meet, 0.01f},
                                                                                 {EDeed::Night, 0.005f},
                                                                                 {EDeed::Die, 0.02f},
                                                                                 {EDeed::Travel, 0.02f},
                                                                                 {EDeed::Leave, 0.01f}})
            if ((dice -= often) < 0) return {.kind = kind, .choice = choice};
        // What remains, about 71 of 100 actions, are touches.
        return ChooseTouch();
    }

    Deed ChooseTouch() {
        Deed deed;
        std::vector<SceneObject*> controls;
        for (Button* button : InScenes().FindAll<Button>()) controls.push_back(&button->GetObject());
        for (Toggle* toggle : InScenes().FindAll<Toggle>()) controls.push_back(&toggle->GetObject());
        for (Slider* slider : InScenes().FindAll<Slider>()) controls.push_back(&slider->GetObject());
        for (PointerEvents* events : InScenes().FindAll<PointerEvents>()) controls.push_back(&events->GetObject());
        // The stick and the touchpad are listed four times each, so they are picked more often
        // than a single button.
        for (const char* name : {"[MoveView] - Stick", "TouchpadView"})
            if (SceneObject* object = InScenes().FindObject(name)) controls.insert(controls.end(), 4, object);
        // Shuffling before the filter makes the first control that remains a random one.
        std::ranges::shuffle(controls, random_);
        bool isInClearing = IsInGame() && Here() == ELocationType::StartingZone; // after the lessons, no map shows it
        // Keeps the controls that a finger would really reach at their middle. What lies under a
        // window or outside the canvas is left out.
        std::erase_if(controls, [&](SceneObject* control) {
            return !Meets(*control) || (isInClearing && control->Name() == "[MapMarkerView] - Icon");
        });
        // The kind is still Touch, at 0, 0, so the action amounts to waiting.
        if (controls.empty()) return {.seconds = 1}; // while something loads

        SceneObject& control = *controls.front();
        std::strncpy(deed.met, control.Name().c_str(), sizeof deed.met - 1);
        Vector2 from = Middle(control), to = from;
        // Stick and touchpad do nothing useful when tapped, so they are dragged each time, other
        // controls in one of ten cases.
        bool drags = control.Name() == "[MoveView] - Stick" || control.Name() == "TouchpadView" || Chance() < 0.1f;
        // Three of ten drags end on a listed control, perhaps the same one. The others go up to
        // 250 pixels along each axis.
        if (drags)
            to = Chance() < 0.3f ? Middle(*Any(controls)) : from + Vector2{Chance() - 0.5f, Chance() - 0.5f} * 500;
        deed.from[0] = from.x;
        deed.from[1] = from.y;
        deed.to[0] = to.x;
        deed.to[1] = to.y;
        // Drags and a fifth of the taps last up to 2 s; the other taps are lifted without a wait.
        deed.seconds = drags || Chance() < 0.2f ? Chance() * 2 : 0;
        if (Chance() < 0.2f) {
            Vector2 other = Middle(*Any(controls));
            deed.other[0] = other.x;
            deed.other[1] = other.y;
        }
        return deed;
    }
    // Needs a control with a rectangle. Meets makes sure of that before it calls this.
    static Vector2 Middle(const SceneObject& control) {
        return control.GetTransform().Rectangle()->ScreenRect().Center();
    }
    bool Meets(const SceneObject& control) {
        if (!control.GetTransform().Rectangle()) return false;
        // The topmost object under the finger may be a part of the control, such as its label, so
        // the search climbs from there through the parents. If it reaches the control, the touch
        // does too; if it runs out of parents, something else is in front.
        SceneObject* hit = Game().engine.canvases.HitTest(Middle(control));
        while (hit && hit != &control) hit = hit->Parent();
        return hit;
    }

    // --- carrying it out ---

    static bool IsInGame() { return GameWorld().playerEntity(); }
    bool IsLoading() { return Game().Project().Resolve<ILoadingProgressHolder>().Value() != nullptr; }
    // Needs a player in the attribute context, so callers must know that a match is running.
    static AttributeEntity& Purse() { return *Contexts::sharedInstance().attribute().playerEntity(); }

    void Do(const Deed& deed) {
        Step step(*this, deed.Text());
        // Touches, Escape and the two checks make sense in the menu and while something loads, so
        // they come before the test for a running match.
        switch (deed.kind) {
        case EDeed::Touch: {
            Vector2 from{deed.from[0], deed.from[1]}, to{deed.to[0], deed.to[1]};
            // The second finger is number 1 and is moved before the first each time, so both go
            // down and up together. It stays in place while the first one drags.
            auto tapToo = [&](ETouchPhase phase) {
                if (deed.other[0]) Game().engine.input.Touch(1, phase, {deed.other[0], deed.other[1]});
            };
            tapToo(ETouchPhase::Down);
            Touch(ETouchPhase::Down, from);
            // A drag passes its halfway point: from 100 to 300 the finger is at 200, then at 300,
            // and rests there until it is lifted.
            if (from != to)
                for (float part : {0.5f, 1.f}) Touch(ETouchPhase::Move, from + (to - from) * part);
            Pause(deed.seconds);
            tapToo(ETouchPhase::Up);
            Touch(ETouchPhase::Up, to);
            return Pause(0.2f);
        }
        case EDeed::Escape: return PressEscape();
        case EDeed::Check: return Check();
        case EDeed::Return: return Return();
        default: break;
        }
        // Without a player these actions do nothing, yet still count as lived. That keeps a
        // shortened plan valid even if the action that led into the match has been removed.
        if (!IsInGame() || IsLoading()) return;
        switch (deed.kind) {
        case EDeed::Approach: return Approach(deed.choice);
        case EDeed::Grow: return Grow(deed.choice);
        case EDeed::Use: return Use(deed.choice);
        case EDeed::Build: return Build(deed.choice);
        case EDeed::Buy: return Buy(deed.choice);
        case EDeed::Strike: return Strike(deed.choice);
        case EDeed::Meet: return Meet(deed.choice);
        case EDeed::Night:
            // Sets the clock to 22:55, or 82,500 s, so that the night falls soon after.
            Contexts::sharedInstance().environment().environmentEntity()->ReplaceTimeTotalSeconds(22 * 3600 + 55 * 60);
            return Pause(1);
        case EDeed::Die: return Die(deed.choice);
        case EDeed::Travel: return Travel(deed.choice);
        case EDeed::Leave: return Leave(deed.choice);
        case EDeed::Waves:
            BackToMenu();
            Press("[Menu] - WaveMode");
            return WaitUntil(&IsInGame, 20, "a match in wave mode");
        default: return;
        }
    }

    /// Presses the button, unless something else covers it.
    bool PressIfHeCan(const char* name, float seconds = 0) {
        // The button is looked at anew after each frame, because the game may hide, cover or
        // destroy it in the meantime.
        Ref<SceneObject> button = InScenes().FindObject(name);
        auto isThere = [&] { return button && button->ActiveInHierarchy() && Meets(*button); };
        // Waits at most 30 frames for the pointer to settle there, then presses in any case if the
        // button can still be reached.
        for (int i = 0; i < 30 && isThere() && !Game().engine.pointers.IsSettled(Middle(*button)); i++) Frame();
        if (!isThere()) return false;
        Press(*button, seconds);
        Pause(0.3f);
        return true;
    }
    /// Puts the player in front of the object, on any side.
    void StandBefore(const GameEntity& thing, int side) {
        Vector3 place = GameEntityExtensions::GetPosition(thing);
        // The side is an angle in radians, so any whole number gives a direction: 0 stands along
        // z, 1 about 57 degrees further. The player is put 1.3 m away and 0.26 m higher, so as not
        // to start inside the ground.
        float angle = static_cast<float>(side);
        SceneServices().Resolve<IPlayerRespawnPointService>().SetPlayerPosition(
            place + Vector3{std::sin(angle), 0.2f, std::cos(angle)} * 1.3f);
        // The player turns after the move, because the direction depends on the new place.
        LookAt(place);
    }
    /// Goes to any object, often the box of a mission: items that are left there must be kept.
    void Approach(int choice) {
        auto things = GameWorld().GetGroup(
            GameMatcher::AllOf(GameMatcher::CanBeInteracted(), GameMatcher::Link()).NoneOf(GameMatcher::Destroyed()));
        auto boxes =
            GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::CanBeInteracted(), GameMatcher::Link(),
                                                    GameMatcher::DropContainer(), GameMatcher::NonSerializable())
                                     .NoneOf(GameMatcher::Destroyed(), GameMatcher::Locked()));
        // Every third choice goes to a box, if there is one. The quotient then picks the object,
        // so 9 takes box 3, counted round if there are fewer. Return relies on this and passes a
        // multiple of 3.
        auto& those = choice % 3 == 0 && boxes.Count() > 0 ? boxes : things;
        if (those.Count() > 0) StandBefore(*those.GetEntities()[choice / 3 % those.Count()], choice);
    }
    void Use(int choice) {
        Approach(choice);
        PressIfHeCan("[InteractView] Button - Interact");
    }
    void Give(EObjectType type, int count) {
        SceneServices().Resolve<IContainerService>().AddItem(
            type, count, SceneServices().Resolve<IObjectsSettingBase>().GetObject(type).maxItemCountInSlot,
            Contexts::sharedInstance().container().inventoryEntity()->uid(), {});
    }
    // Sets coins and points to 500, however many there were, so that later actions can pay. Then
    // it adds 3 of a thing that can be carried.
    void Grow(int choice) {
        Purse().ReplaceCoins(500);
        Purse().ReplaceSurvivalPoints(500);
        auto things = SceneServices().Resolve<IObjectsSettingBase>().AllObjects();
        std::erase_if(things, [](auto& thing) { return !CanBeCarried(thing.objectGroup); });
        Give(things[choice % things.size()].type, 3);
    }
    void Build(int choice) {
        // The planks come first, so that material is there when the button is pressed.
        Give(EObjectType::Plank, 20);
        if (!PressIfHeCan("[InteractView] - ButtonFastBuilding")) return;
        // Looks at a spot 2 m ahead and half a metre lower, where an object can be put down.
        LookAt(InFront(2) - Vector3::Up() * 0.5f);
        PressIfHeCan("[PlacementView] Button - Interact");
        // Even choices do not cancel, so the next actions may meet the game while an object is
        // still being placed.
        if (choice % 2) PressIfHeCan("[PlacementView] Button - Cancel");
    }
    void Buy(int choice) {
        if (!PressIfHeCan("[InteractView] - ButtonStore")) return;
        std::vector<Button*> offers;
        // Offers that are scrolled out of reach or covered are left out, as a player could not
        // press them.
        for (auto* product : InScenes().FindAll<AProductView>())
            if (Meets(product->buttonBuy->GetObject())) offers.push_back(product->buttonBuy.Get());
        if (offers.empty()) return;
        Press(*offers[choice % offers.size()]);
        GoOnWhileTheStoreIsAsked(choice / 10);
    }
    /// The store takes 2 s to answer. Meanwhile the player may die, leave or travel.
    void GoOnWhileTheStoreIsAsked(int choice) {
        // A choice of 3 to 7 waits 3, 0, 1, 2 or 3 s, so the answer sometimes comes during the
        // wait and sometimes during the next action. The quotient is handed on, which keeps the
        // second decision independent of this one.
        switch (choice % 8) {
        case 0: return Die(choice / 8);
        case 1: return Leave(choice / 8);
        case 2: return Depart(choice / 8);
        default: return Pause(static_cast<float>(choice % 4));
        }
    }
    /// Returns for how many seconds to wait. After 30 s, everything that had begun before is over.
    static float Patience(int choice) { return choice % 4 ? static_cast<float>(choice % 7) : 30; }
    void Die(int choice) {
        // Only the health is changed; the game itself has to notice the death and deal with it.
        Purse().ReplaceHealth(0);
        Pause(Patience(choice));
    }
    void Leave(int choice) {
        BackToMenu();
        // The wait is spent in the menu, where things begun in the match may still come to an end.
        Pause(Patience(choice));
        GoOn();
    }
    void Strike(int choice) {
        constexpr EObjectType Weapons[]{EObjectType::BaseballBat, EObjectType::Axe, EObjectType::Makarov,
                                        EObjectType::PrimitiveGrenade};
        EObjectType weapon = Weapons[choice % 4];
        Give(weapon, 1);
        // AddItem gives no item back here, so the weapon is searched for in the inventory. The
        // first of its type is enough.
        for (ContainerItemEntity* item : Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(
                 Contexts::sharedInstance().container().inventoryEntity()->uid()))
            if (item->objectType() == weapon) {
                // Equipping is asked for by an action entity, which the game handles in its own
                // time.
                Contexts::sharedInstance().action().CreateEntity().AddEquipItem(item->uid());
                break;
            }
        auto enemies = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Destroyed()));
        // Without an enemy the player strikes at nothing, which must work too.
        if (enemies.Count() > 0) StandBefore(*enemies.GetEntities()[choice % enemies.Count()], choice);
        // The two buttons belong to the usual screen and to wave mode; one that is absent is
        // passed over. Choice 5 holds the button for 2 s, with the axe.
        for (const char* button : {"[InteractView] Button - Attack", "[WavesInteractView] Button - Attack"})
            PressIfHeCan(button, static_cast<float>(choice % 3));
    }
    void Travel(int choice) {
        if (choice % 4) return Depart(choice);
        // Without fuel the game may offer to sell some instead of departing. If no such offer can
        // be pressed, the action ends here.
        Depart(choice, 0);
        Pause(0.5f);
        auto* offer = InScenes().FindFirst<FrictionlessIapPurchaseView>();
        if (!offer || !Meets(offer->ButtonBuy->GetObject())) return;
        Press(*offer->ButtonBuy);
        GoOnWhileTheStoreIsAsked(choice / 4);
    }
    void Depart(int choice, int fuel = 120) { // the longest trip takes 106
        using enum ELocationType;
        if (!InScenes().FindObject("[InteractView] - ButtonMap") || Here() == StartingZone)
            return; // no train leaves in wave mode, nor before the lessons are over
        constexpr ELocationType Places[]{JourneyTest::Station, Village, Shelter, SummerHouse, BearShelter,
                                         ChemicalLaboratory,   Home};
        // The service need not exist in a scene, and there may be no way to the place. Both cases
        // end the action quietly, as does a trip to where the player already is.
        auto* ways = SceneServices().TryResolve<ITravelNodeService>();
        auto trip = ways && Here() ? ways->GetTravelInfo(*Here(), Places[choice % std::size(Places)]) : std::nullopt;
        if (!trip || *Here() == trip->ToLocation) return;
        // Fuel and coins are set just before the trip, so that earlier actions cannot make it fail
        // for want of them.
        Purse().ReplaceTrainFuel(fuel);
        Purse().ReplaceCoins(500);
        SceneServices().Resolve<ITravelService>().FastTravel(*trip);
    }

    /// Creates an enemy on ground from which the player could walk here. It must come and strike.
    void Meet(int choice) {
        // Windows, death and trips must be over first, as each of them would keep an enemy from
        // striking.
        Settle();
        DestroyZombies(1.5f);                                        // until the mark of the last blow is gone
        if (Player().hasInWater() || Player().hasOnLadder()) return; // enemies ignore swimmers and climbers
        if (Player().isStealthMode()) return;                        // enemies may not notice a sneaking player
        auto start = SpotToComeFrom(choice);
        if (!start) return;
        const Vector3 here = Player().position();
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, *start);
        // The enemy is remembered by its uid and looked up after each pause, because the entity
        // may be destroyed at any time.
        Uid uid = enemy.uid();
        Frame();
        enemy.isInteracted(true); // as if the player had hit it
        auto isStruck = [this] {
            // A visible mark of damage counts as the blow. An older mark would count too, hence
            // the wait above.
            return std::ranges::any_of(InScenes().FindAll<DamageDirectionView>(), &DamageDirectionView::IsVisible);
        };
        for (int tries = 0; !isStruck(); tries++) {
            Pause(0.2f);
            const GameEntity* alive = GameWorld().GetEntityWithUid(uid);
            // If the enemy is gone, the player dead or a window open, nothing can be concluded, so
            // it ends without a fault.
            if (!alive || Player().isPlayerDead() || !Open().empty()) return; // in the cab, the map opens
            // 150 pauses of 0.2 s give the enemy 30 s for the 8 m.
            if (tries == 150)
                Fail(Format("An enemy from {0} does not strike the player at {1}, but stops at {2}", Text(*start),
                            Text(here), Text(alive->position())));
        }
    }
    static std::string Text(const Vector3& place) { return Format("{0}, {1}, {2}", place.x, place.y, place.z); }
    /// Whether the place is on the train or at its edge, where no enemy ever is.
    bool IsAboard(const Vector3& place) {
        constexpr float Edge = 1; // metres
        GameEntity* train = SceneServices().Resolve<ILocomotiveService>().LocomotiveEntity();
        if (!train || !train->hasTransform() || !train->hasBounds()) return false;
        // The bounds belong to the train's own space, so the place is converted into it. Inside
        // the box the closest point is the place itself and the distance 0.
        Vector3 there = train->transform()->InverseTransformPoint(place);
        return Distance(train->bounds().ClosestPoint(there), there) < Edge;
    }
    /// Finds a place 8 m away from which the player could walk here and back in a straight line.
    std::optional<Vector3> SpotToComeFrom(int choice) {
        // The search moves the player's own body, so steps, walls and slopes count as they do in
        // play. No frame passes meanwhile, and the body is put back after each direction.
        auto& body = *Player().transform()->GetObject().GetInChildren<CharacterController>();
        const Vector3 here = body.GetTransform().Position();
        auto isInWater = [&](const Vector3& place) {
            for (const GameEntity* water : GameWorld().GetGroup(GameMatcher::Water()))
                if (water->water().WaterBounds.Contains(place)) return true;
            return false;
        };
        auto walksTo = [&](const Vector3& goal) {
            // At most 80 steps of 0.13 m reach 10.4 m. The straight way takes about 62, which
            // leaves some for sliding along obstacles. Water ends the walk as a failure.
            for (int steps = 0; steps < 80 && !isInWater(body.GetTransform().Position()); steps++) {
                Vector3 way = (goal - body.GetTransform().Position()).Flat();
                if (way.Magnitude() < 0.1f) return true;
                // Each step also presses down by 0.13 m, so that the body follows the ground
                // downhill. The last step is cut short, or it would overshoot the goal.
                body.Move(way.Normalized() * std::min(way.Magnitude(), 0.13f) - Vector3::Up() * 0.13f);
            }
            return false;
        };
        std::optional<Vector3> found;
        for (int side = 0; side < 8 && !found; side++) {
            // Tries eight directions 45 degrees apart, beginning with the choice: 3 starts at 135
            // degrees.
            Vector3 goal = here + Quaternion::Euler(0, 45.f * static_cast<float>(choice + side), 0) * Vector3{0, 0, 8};
            if (walksTo(goal)) {
                Vector3 start = body.GetTransform().Position();
                // The way back is walked as well, because one can drop from a ledge without being
                // able to climb it. walksTo ignores height, so the distance in space shows whether
                // the body is really back at its old level.
                if (!IsAboard(start) && walksTo(here) && Distance(body.GetTransform().Position(), here) < 0.3f)
                    found = start;
            }
            body.GetTransform().Position(here);
        }
        return found;
    }

    // --- checking that all is well ---

    /// Adds facts about the situation to a fault.
    std::string State() {
        // In the menu there is no player to ask about, so nothing is added.
        if (!IsInGame()) return "";
        std::string state = Format("\n  in mode {0}", static_cast<int>(GameWorld().gameMode()));
        if (Here()) state += Format(", {0}", *Here());
        if (Player().isPlayerDead()) state += ", dead";
        if (Player().isPlayerKnocked()) state += ", knocked down";
        if (IsLoading()) state += ", loading";
        for (IWindow* window : Open()) state += ", " + window->Name();
        return state;
    }
    std::vector<IWindow*> Open() {
        std::vector<IWindow*> open;
        // Windows are kept by two controllers, one for the whole project and one for the scene;
        // both may hold some.
        for (Container* layer : {&Game().Project(), &SceneServices()}) {
            auto windows = layer->Resolve<IWindowsController>().Windows();
            if (!windows.empty())
                open.insert(open.end(), windows.begin(),
                            windows.end() - 1); // without the lowest one, which is always open
        }
        return open;
    }
    // Brings the game to a state in which the player is free to act: loading over, alive, on their
    // feet, no window open, no trip under way. Checks rely on this before they judge anything.
    void Settle() {
        Step step(*this, "Settle");
        Pause(0.5f);
        LoadingEnds();
        if (!IsInGame()) GoOn();
        for (int tries = 0;; tries++) {
            bool isDown = Player().isPlayerKnocked(), isDead = Player().isPlayerDead();
            bool isSearching =
                GameWorld().GetGroup(GameMatcher::BeingInspected()).Count() > 0; // ends with an open container
            if (!isDown && !isDead && !isSearching && Open().empty()) {
                Pause(0.2f); // a box that has just been searched opens
                if (Open().empty()) break;
            }
            // After 40 rounds, each with half a second of waiting and more, the obstacle is taken
            // to be permanent.
            if (tries == 40)
                Fail(isDown   ? "The player cannot get up"
                     : isDead ? "The player does not come back to life"
                              : "The player cannot close " + Open().front()->Name());
            // These buttons are tried first, because they lead on from consent, a trip, a lost
            // match and a knockdown. Escape follows for what is still open.
            for (const char* answer :
                 {"[MediationConsentDialogView] - ButtonAccept", "[TravelStatusView] - ButtonCancelTravel",
                  "[WavesStatsView] - ButtonPlayAgain", "[KnockedView] - SecondBreathButton"})
                PressIfHeCan(answer);
            if (!Open().empty()) PressEscape();
            Pause(0.5f);
            LoadingEnds();
            if (!IsInGame()) GoOn(); // Escape leaves the table of a lost match for the menu
        }
        PressIfHeCan("[InteractView] Button - EndEditPlacement"); // an object was about to be moved
        TravelEntity* traveler = Contexts::sharedInstance().travel().travelerEntity();
        if (!traveler || !traveler->isTraveling()) return;
        // A trip that is already under way is waited for, up to 60 s. The arrival can bring new
        // windows or loading, so everything is settled once more.
        WaitWhile([&] { return traveler->isTraveling(); }, 60, "on a trip");
        Settle();
    }
    SceneObject& Control(const char* name) {
        // Asserts that the object is active before it is looked up, so a missing control is
        // reported by name.
        ObjectActive(name);
        return *InScenes().FindObject(name);
    }
    bool Walks() {
        // Tries four directions, since a wall may block some of them. One that moves the player by
        // more than 0.2 m is enough.
        for (Vector2 way : {Vector2{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) {
            Vector3 before = Player().position();
            Vector2 stick = Reach(Control("[MoveView] - Stick"));
            Touch(ETouchPhase::Down, stick);
            Touch(ETouchPhase::Move, stick + way * 200);
            Pause(0.4f);
            // The finger is lifted before the result is judged, so the stick is not left held
            // down.
            Touch(ETouchPhase::Up, stick + way * 200);
            if ((Player().position() - before).Magnitude() > 0.2f) return true;
        }
        return false;
    }
    void Check() {
        // Enemies go before Settle, or they could knock the player down again while it waits.
        DestroyZombies(); // enemies would interrupt the check
        Settle();
        Step step(*this, "Check");
        ObjectActive("[MoveView] - Stick");
        if (!Walks()) { // the player may be in a corner
            // A second failure, at a respawn point, cannot be blamed on the surroundings and is a
            // fault.
            SceneServices().Resolve<IPlayerRespawnPointService>().MovePlayerToClosestRespawnPoint();
            Pause(0.5f);
            if (!Walks()) Fail("The player cannot walk");
        }
        if (Player().hasOnLadder()) { // on a ladder, the view follows it
            PressIfHeCan("[InteractView] Button - Interact");
            Pause(1);
        }
        auto sight = [this] {
            return SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Forward();
        };
        Vector3 before = sight();
        SceneObject& touchpad = Control("TouchpadView");
        Vector2 pad = Middle(touchpad);
        // The touchpad itself must be hit. The point moves by 30 pixels each time and may be up to
        // 270 away from the middle.
        for (int aside = 0; Game().engine.canvases.HitTest(pad) != &touchpad;
             aside++) { // a marker may cover the touchpad
            if (aside == 10) Fail("Something covers the touchpad everywhere");
            pad.y += 30;
        }
        // Directions have length 1, so 0.01 is a turn of about half a degree. Each try drags 180
        // pixels in three moves and then waits a second.
        for (int tries = 0; (sight() - before).Magnitude() < 0.01f;
             tries++) { // the game may be showing something to the player
            if (tries == 3) Fail("The player cannot look around");
            Touch(ETouchPhase::Down, pad);
            for (int i = 1; i <= 3; i++) Touch(ETouchPhase::Move, pad + Vector2{60.f * i, 0});
            Touch(ETouchPhase::Up, pad + Vector2{180, 0});
            Pause(1);
        }

        for (const char* way : {"[InteractView] Button - Inventory", "[InteractView] - ButtonCraft",
                                "[InteractView] - ButtonDiary", "[InteractView] - ButtonStore",
                                "[InteractView] - ButtonInGameMenu", "[WavesInteractView] - ButtonInGameMenu"}) {
            // Which buttons exist depends on the mode, so absent ones are skipped. Each of the
            // others must open a window, which Settle closes before the next is pressed.
            if (!InScenes().FindObject(way)) continue;
            Press(way);
            if (Open().empty()) Fail(Format("{0} does not open anything", way));
            Settle();
        }
        Strikes();
        // The diary button tells the usual game from wave mode, where no objects need to be on
        // offer.
        if (InScenes().FindObject("[InteractView] - ButtonDiary")) UsesWhatIsThere();
        std::set<std::pair<Uid, int>> slots;
        for (ContainerItemEntity* item : Contexts::sharedInstance().containerItem().GetGroup(
                 ContainerItemMatcher::AllOf(ContainerItemMatcher::InContainer(), ContainerItemMatcher::Index())
                     .NoneOf(ContainerItemMatcher::Destroyed())))
            if (!slots.emplace(item->inContainer().Uid, item->index()).second)
                Fail(Format("Two items are in one slot, {0}", item->index()));
    }
    void Strikes() {
        GameEntity* weapon = ThingInHands(GameWorld());
        // With empty hands, in water or on a ladder the player is not expected to strike.
        if (!weapon || !weapon->hasWeapon() || Player().hasInWater() || Player().hasOnLadder()) return;
        // The collector must exist before the button is pressed, because it gathers the attacks
        // that are added from now on.
        Collector attacks(Contexts::sharedInstance().action(), ActionMatcher::Attack().Added());
        for (const char* button : {"[InteractView] Button - Attack", "[WavesInteractView] Button - Attack"})
            PressIfHeCan(button, 2);
        if (attacks.IsEmpty()) Fail(Format("The player cannot strike with {0}", weapon->objectType()));
    }
    /// Uses the nearest object that is offered. It must react.
    void UsesWhatIsThere() {
        Step step(*this, "UsesWhatIsThere");
        auto all = GameWorld()
                       .GetGroup(GameMatcher::AllOf(GameMatcher::CanBeInteracted(), GameMatcher::Link())
                                     .AnyOf(GameMatcher::Door(), GameMatcher::ContainerType(), GameMatcher::Station())
                                     .NoneOf(GameMatcher::Destroyed()))
                       .GetEntities();
        std::vector<GameEntity*> nearest(all.begin(), all.end());
        // Sorts by distance from the player as it is now; the order is not renewed when the player
        // is moved to the objects.
        std::ranges::sort(nearest, {}, [&](GameEntity* thing) {
            return Distance(GameEntityExtensions::GetPosition(*thing), Player().position());
        });
        // Keeps uids instead of pointers, because objects may vanish while time passes below.
        std::vector<Uid> things;
        for (GameEntity* thing : nearest)
            if (!(thing->isLocked() && thing->hasContainerType()))
                things.push_back(thing->uid()); // a locked container only says why it stays shut
        for (Uid uid : things) {
            auto thing = [uid] { return GameWorld().GetEntityWithUid(uid); };
            // Six sides, 0 to 5 radians, go almost once around the object. Walls, furniture or a
            // slope can spoil some of them.
            for (int side = 0; side < 6 && thing(); side++) {
                StandBefore(*thing(), side);
                Pause(0.6f); // the player may slide from this place
                if (thing()) LookAt(GameEntityExtensions::GetPosition(*thing()));
                Pause(0.4f); // the camera follows, and a wall may get in its way
                // The game must offer this very object. From this place another one may be
                // offered, and then the next side is tried.
                auto& info = GameWorld().interactInfo();
                if (!thing() || !info || !info->Parameters || info->Parameters->GetInteractedObjectUid() != uid)
                    continue;
                if (!InScenes().FindObject("[InteractView] Button - Interact")) continue; // searched before, and empty
                // A change in any of these values counts as a reaction: a window opens, the object
                // disappears, a door opens or a search begins.
                auto state = [&] {
                    GameEntity* now = thing();
                    return std::tuple(Open().size(), now != nullptr, now && now->isOpened(),
                                      now && now->isBeingInspected());
                };
                auto before = state();
                // The name is taken beforehand, since the object may be gone when the message
                // needs it.
                std::string name = ToText(*thing());
                Interact();
                WaitUntil([&] { return state() != before; }, 2, "a reaction of " + name);
                // One object that reacts is enough. Settle ends a search and closes what has
                // opened.
                return Settle();
            }
        }
        // A location without such objects is no fault; objects that are never offered are.
        if (!things.empty()) Fail("No object is offered to the player");
    }
    /// Leaves out what may end at any time: trips, and the progress of stations and repairs.
    static SavedThings Lasting(const SavedThings& saved) {
        SavedThings things;
        for (const std::string& thing : saved)
            if (thing.starts_with("CraftStations") || thing.starts_with("Restorables"))
                things.insert(thing.substr(0, thing.find(','))); // keeps only its uid
            else if (!thing.starts_with("Traveler")) things.insert(thing);
        return things;
    }
    SavedThings Carried() {
        SavedThings things = Owned();
        std::erase_if(things, [](auto& thing) { return !thing.starts_with("ContainerItems"); });
        // Without this, comparing nothing with nothing would pass and prove nothing.
        if (things.empty()) Fail("The player has no items");
        return things;
    }
    // Adds up the items of each type, so that stacks may be split, joined or moved. Stacks of 20
    // and 5 planks give 25. An item without a count is a single one.
    static std::map<std::string, int64_t> AmountsOf(const SavedThings& items) {
        std::map<std::string, int64_t> amounts;
        for (const std::string& text : items) {
            Json item = Json::Parse(text.substr(text.find('{')));
            const Json* count = item.Find("Count");
            amounts[item.Find("ObjectType")->AsText()] += count ? count->AsInt() : 1;
        }
        return amounts;
    }
    /// Dies, travels, restarts the game and visits the menu. All items must still be there.
    void Return() {
        Settle();
        // Without a known location or a diary button, as in wave mode, trips and saved items
        // cannot be tested, so the usual check has to do.
        if (!Here() || !InScenes().FindObject("[InteractView] - ButtonDiary")) return Check();
        SavedThings carried = Carried();
        Purse().ReplaceHealth(0);
        // A few frames let the game notice the death; otherwise Settle might find a living player.
        Frames(3);
        Settle();
        // Death must leave the items exactly as they were, whereas the trip below is judged by
        // amounts, which may grow.
        if (auto same = Same(Carried(), carried); !same)
            Fail(std::string("Death has changed the player's items") + same.message());
        Depart(static_cast<int>(life_.seed)); // with a full tank, so that no fuel cans are used up
        Pause(0.5f);
        Settle();
        auto after = AmountsOf(Carried()); // a mission may have paid something in the new location
        // A type that is missing after the trip is read as 0, so its loss is found as well.
        for (auto& [kind, count] : AmountsOf(carried))
            if (after[kind] < count) Fail(Format("A trip has taken {0} of {1}", count - after[kind], kind));
        Save();
        ComeBack("a restart", [this] {
            // The time is added before the restart, because the clock of the new game begins
            // again.
            earlier_ += Game().engine.clock.UnscaledTime();
            Restart();
        });
        DestroyZombies();
        // The factor 3 makes Approach prefer a box. The remainder keeps the product below 1.5
        // billion, so it fits an int for any seed.
        Use(3 * static_cast<int>(life_.seed % 500'000'000)); // searches a box
        Settle();
        Save();
        ComeBack("the menu", [this] { BackToMenu(); });
        Check();
    }

    void ComeBack(const char* from, const std::function<void()>& leave) {
        // Both lists are taken before leaving, as the scene they describe is gone afterwards.
        SavedThings owned = Lasting(Owned()), left = Lasting(Left());
        // The clearing of the lessons cannot be entered again, so what lay there is not compared.
        // The player's own items must still match.
        bool isGoneForGood = Here() == ELocationType::StartingZone;
        leave();
        GoOn();
        if (auto same = Same(Lasting(Owned()), owned); !same)
            Fail(Format("After {0} the player has other items than before{1}", from, same.message()));
        if (auto same = Same(Lasting(Left()), left); !same && !isGoneForGood)
            Fail(Format("After {0} the location holds other things than before{1}", from, same.message()));
    }

    // Used for choosing actions alone. A repeated plan draws nothing from it, so leaving out
    // actions does not alter the others.
    std::mt19937 random_;
    // Changed in the process of the game alone, so it is 0 again for the next life.
    float earlier_ = 0; // seconds played before the last restart
    // Filled from the start, because DataFolder may be asked for it before the first life, and
    // optional so that Live can replace it.
    std::optional<TemporaryFolder> home_ = std::optional<TemporaryFolder>(std::in_place);
    // Shared memory without a file: what the process of the game writes here remains readable
    // after it has crashed. An ordinary member would be copied for that process, and its changes
    // would be lost.
    Life& life_ = *new (mmap(nullptr, sizeof(Life), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Life();
};

TEST_F(AnyPlayer, CanPlayOnAfterAnySeriesOfActions) {
    auto number = [](const char* name, int otherwise) {
        const char* value = std::getenv(name);
        return value ? std::atoi(value) : otherwise;
    };
    // Without the variable the test is skipped, so an ordinary run of all tests does not play for
    // minutes.
    if (!std::getenv("PLAY_SECONDS")) GTEST_SKIP() << "set PLAY_SECONDS to say how long to play";
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(number("PLAY_SECONDS", 0));
    float seconds = 0;
    int lives = 0, faults = 0;
    // The time is checked at the end of the loop, so at least one life is played, and a life or a
    // shortening that has begun is completed.
    for (uint32_t seed = number("PLAY_SEED", 1);; seed++) {
        const Life& life = Live(seed);
        lives++;
        seconds += life.seconds;
        if (life.fault[0]) {
            // Life is a reference to the shared memory, which Shorten overwrites. Actions and
            // report are therefore copied before it runs, and the seconds are added above.
            std::vector<Deed> deeds(life.deeds, life.deeds + life.lived);
            std::string report = Format("Seed {0}: {1}\nThe last actions:", seed, static_cast<const char*>(life.fault));
            // Begins ten actions before the end, or at 0 if there are fewer.
            for (size_t i = deeds.size() - std::min<size_t>(deeds.size(), 10); i < deeds.size(); i++)
                report += "\n  " + deeds[i].Text();
            std::printf("%s\n", report.c_str());
            // Shown at once, because shortening plays many lives and can take long.
            std::fflush(stdout);
            report = "The fewest actions that still cause it:";
            for (const Deed& deed : Shorten(deeds)) report += "\n  " + deed.Text();
            std::printf("%s\n", report.c_str());
            std::fflush(stdout);
            faults++;
        }
        bool isOver = std::chrono::steady_clock::now() >= end;
        if (isOver || lives % 20 == 0) {
            // An hour in the game passes in a minute of play: 7200 s are 2 hours at play and 120
            // on its clock.
            std::printf("%d lives, %.1f hours at play, %.0f hours on the clock of the game, %d faults\n", lives,
                        seconds / 3600, seconds / 60, faults);
            std::fflush(stdout);
        }
        if (isOver) break;
    }
    EXPECT_EQ(faults, 0);
}

} // namespace
