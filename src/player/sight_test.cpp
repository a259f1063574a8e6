// Items in hand must not block the player's view. `PICTURES=folder game_tests --gtest_filter='*ThingsInHand*'` saves
// pictures of each item while standing, running and striking, in first and third person.
#include "combat/weapon_settings.h"
#include "model/action.h"
#include "model/input.h"
#include "player/yard_harness.h"
#include "world/animation_keys.h"
#include "world/model_view.h"

#include <gtest/gtest.h>

using enum EObjectType;

namespace {

// Resources, art and display are created once and shared by all items, while the yard is new for
// each test.
class ThingsInHand : public testing::TestWithParam<EObjectType> {
protected:
    static void SetUpTestSuite() {
        resources_ = std::make_unique<Resources>();
        art_ = std::make_unique<Art>(*resources_);
        try {
            // Creating a display can fail, for example on a machine without graphics. The message
            // is kept, and the tests are skipped with it instead of failing.
            display_ = std::make_unique<Display>(*art_, DisplayOptions{.width = 160, .height = 90, .window = false});
        } catch (const std::runtime_error& error) {
            reason_ = error.what();
        }
    }
    static void TearDownTestSuite() {
        // Released in reverse order, because the display was made from the art and the art from
        // the resources.
        display_.reset();
        art_.reset();
        resources_.reset();
    }

    void SetUp() override {
        if (!display_) GTEST_SKIP() << reason_;
    }

    /// The area hidden by the arms and the item, white on black.
    struct Cover {
        float share = 0;         // of the picture
        bool isInTheWay = false; // covers the crosshair
        bool isHigh = false;     // reaches above the horizon
    };
    // Draws the current moment once more with nothing but what is at hand, then counts the pixels
    // that are not black.
    Cover Seen() {
        Picture picture = TakePicture(yard.engine, art_->palette, daylight_);
        std::erase_if(picture.instances, [](const Picture::Instance& thing) { return !thing.isAtHand; });
        for (auto& thing : picture.instances) thing.blink = 1;
        picture.particles.clear();
        // Sky and fog must be black, or the background would count as covered.
        picture.sky = {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, 0};
        picture.fog = {};
        display_->Draw(picture);
        Pixels pixels = display_->Read();
        auto isCovered = [&](int x, int y) {
            auto& p = pixels.data[static_cast<size_t>(y) * pixels.width + x];
            // The small margin lets nearly black pixels pass as background.
            return p[0] + p[1] + p[2] > 12;
        };
        int covered = 0, high = 0;
        for (int y = 0; y < pixels.height; y++) // from the bottom
            for (int x = 0; x < pixels.width; x++) {
                if (!isCovered(x, y)) continue;
                covered++;
                // Rows count from the bottom. In a picture of 90 rows the limit is 54, so row 55
                // and those above it are high, which leaves a margin over the middle.
                high += y > pixels.height * 3 / 5;
            }
        // The casts avoid an integer division, which would give 0 for any partly covered picture.
        // The crosshair is the pixel in the middle.
        return {static_cast<float>(covered) / static_cast<float>(pixels.width * pixels.height),
                isCovered(pixels.width / 2, pixels.height / 2), high > 0};
    }
    // Starts a blow in the way that suits the item: a thing that is no weapon is used as a tool,
    // bare hands and weapons without range attack, and ranged weapons fire while the button is
    // held.
    void Strike(const GameEntity* thing) {
        auto& animator = yard.player->modelView()->Animator();
        if (thing && !thing->hasWeapon()) animator.SetBool(AnimationKeys::UseTool, true);
        else if (!thing || thing->weapon().attackType != EWeaponAttackType::Range)
            animator.SetBool(AnimationKeys::Attack, true);
        else yard.contexts.input().isInteractHeld(true);
    }

    PlayerYard yard{[](Container& container) {
        Tables::Bind<IGrenadeSettingsBase>(container);
        Tables::Bind<IThrowableSettingsBase>(container);
    }};

private:
    static inline std::unique_ptr<Resources> resources_;
    static inline std::unique_ptr<Art> art_;
    static inline std::unique_ptr<Display> display_;
    static inline std::string reason_; // why there is no display
    // Must stay below yard, whose resources it is built from.
    Daylight daylight_{yard.engine.resources};
};

TEST_P(ThingsInHand, AnItemInTheHandsCoversLittleOfTheView) {
    constexpr float Most = 0.125f; // of the picture
    // Null stands for bare hands, which are tested like an item.
    const GameEntity* thing = GetParam() == None ? nullptr : &yard.Hold(GetParam());
    ASSERT_TRUE(!thing || thing->hasLink());
    for (bool isFirstPerson : {false, true}) {
        // Third person has no checks, so without a folder for pictures this round would do nothing
        // useful.
        if (!isFirstPerson && !std::getenv("PICTURES")) continue; // only saved as pictures
        // Numbers the pictures in the order they are taken, and starts again for each view.
        int number = 0;
        auto look = [&](const char* how) {
            yard.Picture(
                Format("{0}-{1}{2}-{3}", isFirstPerson ? "eyes" : "behind", number++, how, NameOf(GetParam())));
            if (!isFirstPerson) return;
            Cover seen = Seen();
            EXPECT_LT(seen.share, Most) << how;
            EXPECT_FALSE(seen.isInTheWay) << how;
            // A blow may swing above the horizon, but no other pose may. The string view makes
            // this a comparison of text and not of pointers.
            EXPECT_TRUE(how == std::string_view("strikes") || !seen.isHigh) << how;
        };
        yard.contexts.input().isTogglePerson(isFirstPerson);
        // Gives the change of view time to finish, so that the first picture shows a settled pose.
        yard.Seconds(1);
        look("stands");
        yard.container->Resolve<YardHud>().stick = {0, 1};
        yard.Seconds(0.5f);
        look("runs");
        yard.container->Resolve<YardHud>().stick = {};
        yard.contexts.action().CreateEntity().AddPlayerLook(Quaternion::Euler(40, 0, 0));
        yard.Seconds(0.5f);
        look("looks down");
        yard.player->isStealthMode(true);
        // Four moments, two steps apart, catch different phases of the movement.
        for (int i = 0; i < 4; i++) {
            yard.Step(2);
            look("sneaks");
        }
        yard.player->isStealthMode(false);
        // Levels the view again, or the blow would be judged while looking down.
        yard.contexts.action().CreateEntity().AddPlayerLook({});
        yard.Seconds(0.5f);
        Strike(thing);
        // Looks at the blow six times over 18 steps, as the arm may cross the view at any point of
        // the swing.
        for (int i = 0; i < 6; i++) {
            yard.Step(3);
            look("strikes");
        }
        // Strike holds the button down for ranged weapons. Released here, it does not carry over
        // into the next view.
        yard.contexts.input().isInteractHeld(false);
    }
}

/// Windows show the body from outside. On the way back, an arm would fill half the picture.
TEST_P(ThingsInHand, TheHandsAreInPlaceAsSoonAsAWindowCloses) {
    if (GetParam() != None) yard.Hold(GetParam());
    yard.contexts.input().isTogglePerson(true);
    yard.contexts.action().CreateEntity().AddPlayerLook(Quaternion::Euler(40, 0, 0));
    yard.Seconds(1);
    // The share with settled hands is what the frames after the window are compared with.
    float share = Seen().share;
    auto& camera = yard.container->Resolve<IPlayerCameraHolder>();
    // Stands for an open window. The second that follows gives the camera time to leave the head.
    camera.SetCameraBlurEnabled(true);
    yard.Seconds(1);
    camera.SetCameraBlurEnabled(false);
    // Checks each of the first 15 frames, because an arm on its way back would show for a few
    // frames and be gone by the end.
    for (int i = 0; i < 15; i++) {
        yard.Step();
        EXPECT_NEAR(Seen().share, share, 0.02f) << "frame " << i;
    }
}

// The list begins with bare hands. The last argument names each test after its item, so a failure
// shows at once which one is in the way.
INSTANTIATE_TEST_SUITE_P(All, ThingsInHand,
                         testing::Values(None, BaseballBat, Axe, Hammer, Makarov, Revolver, DesertEagle, MP003,
                                         FranchiSPAS_12, Uzi, BanditAS, Ak47, WestL3, SIG_SG552, M16_A1, SteyrAUG,
                                         FN_SCAR_L, PrimitiveGrenade, IncendiaryGrenade),
                         [](auto& thing) { return std::string(NameOf(thing.param)); });

} // namespace
