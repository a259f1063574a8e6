/*
 * Checks small helpers for weighted choice, random numbers, collections, pools, flags,
 * comparisons, shapes, layer masks and time texts. Tests of real randomness seed their generator
 * with a fixed number and compare counts with a tolerance, while the weight test sets the drawn
 * fraction itself. Many expected values lie on a border, such as an empty list, a full pool or a
 * point on an edge, and so pin down which side the border belongs to.
 */
#include "engine/container/object_pool.h"
#include "engine/data/collections.h"
#include "engine/data/comparison.h"
#include "engine/data/flags.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/math/fake_random.h"
#include "engine/math/geometry.h"
#include "engine/math/weights.h"
#include "world/layer_masks.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

struct Item {
    char name;
    float weight;
    float Weight() const { return weight; }
};

TEST(WeightsTest, AnItemIsChosenInProportionToItsWeight) {
    std::vector<Item> items{{'a', 1}, {'b', 0}, {'c', 3}, {'d', 0}};
    FakeRandom random{0};
    // The running sums are a 1, b 1, c 4, d 4. A draw of exactly 1 must pass over the weightless b
    // and give c, and the largest draw of 4 must still give c, not d.
    for (auto [drawn, chosen] : {std::pair(0.f, 'a'), {0.5f, 'a'}, {1.f, 'c'}, {3.9f, 'c'}, {4.f, 'c'}}) {
        random.part = drawn / 4; // the sum of all weights
        EXPECT_EQ(WeightUtils::GetByWeight(items, random).name, chosen) << drawn;
    }
    // The function replaces the items' own weights. The fraction is still 1 from the last round of
    // the loop.
    EXPECT_EQ(
        WeightUtils::GetByWeight(items, random, [](const Item& item) { return item.name == 'd' ? 4.f : 0.f; }).name,
        'd');
    random.part = 0;
    // With a sum of 0 there is nothing to choose from, which counts as an error just like an empty
    // list.
    items = {{'a', 0}, {'b', 0}};
    EXPECT_THROW(WeightUtils::GetByWeight(items, random), std::runtime_error);
    items.clear();
    EXPECT_THROW(WeightUtils::GetByWeight(items, random), std::runtime_error);
}

TEST(RandomTest, StaysWithinItsBounds) {
    EngineRandomProvider random;
    random.Seed(1);
    std::array<int, 3> drawn{};
    for (int i = 0; i < 3000; i++) {
        // The upper bound is excluded for whole numbers: at() would throw for a 3. For floats, as
        // checked below, both bounds may occur.
        drawn.at(random.Range(0, 3))++;
        EXPECT_LE(random.GetNormalizedVector2().Magnitude(), 1.00001f);
        float between = random.Range(-2.f, 5.f);
        EXPECT_TRUE(between >= -2 && between <= 5) << between;
    }
    // 3000 draws over 3 values give about 1000 each. The standard deviation is about 26, so 150
    // leaves ample room for chance.
    for (int count : drawn) EXPECT_NEAR(count, 1000, 150);
    EXPECT_EQ(random.Range(4, 4), 4);
    EXPECT_EQ((Range{2, 2}.Random(random)), 2);
    // The distance between these bounds does not fit into an int, so Range must not compute it as
    // one.
    int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    EXPECT_LT(random.Range(lowest, highest), highest);
}

TEST(CollectionsTest, RemovalFillsTheGapWithTheLastElement) {
    std::vector<int> list{1, 2, 3, 4};
    EXPECT_EQ(RemoveWithSwapAtIndex(list, 0), 1);
    EXPECT_THAT(list, ElementsAre(4, 2, 3));
    // Index 2 is the last element here, so nothing has to move into the gap.
    EXPECT_EQ(RemoveWithSwapAtIndex(list, 2), 3);
    EXPECT_THAT(list, ElementsAre(4, 2));
    EXPECT_TRUE(RemoveWithSwapFirst(list, [](int i) { return i == 4; }));
    EXPECT_FALSE(RemoveWithSwapFirst(list, [](int i) { return i == 4; }));

    std::string text = "abaa";
    // Removing the first 'a' moves another 'a' from the end into its place, so the filled position
    // has to be tested again before going on.
    EXPECT_EQ(RemoveAllWithSwap(text, [](char c) { return c == 'a'; }), 3u);
    EXPECT_EQ(text, "b");
}

TEST(CollectionsTest, ListsCanBeSortedShuffledAndSplit) {
    std::vector<int> list{3, 1, 2};
    MinHeapSort(list);
    EXPECT_THAT(list, ElementsAre(1, 2, 3));
    MaxHeapSort(list);
    EXPECT_THAT(list, ElementsAre(3, 2, 1));

    EngineRandomProvider random;
    random.Seed(7);
    std::map<std::vector<int>, int> orders;
    for (int i = 0; i < 6000; i++) {
        // Starting from the same order each time keeps a bias visible. Shuffling the previous
        // result again would even it out over the rounds.
        list = {1, 2, 3};
        Shuffle(list, random);
        orders[list]++;
    }
    EXPECT_EQ(orders.size(), 6u);
    for (auto& [order, count] : orders) EXPECT_NEAR(count, 1000, 150);

    auto above4 = [](int i) { return i > 4; };
    // An element that matches begins a new part and belongs to it: 5 opens the second part and 6
    // the third.
    EXPECT_THAT(SplitBy(std::vector{1, 5, 2, 3, 6, 1}, above4),
                ElementsAre(ElementsAre(1), ElementsAre(5, 2, 3), ElementsAre(6, 1)));
    // A match at the very start must not leave an empty part before it.
    EXPECT_THAT(SplitBy(std::vector{5}, above4), ElementsAre(ElementsAre(5)));
}

TEST(CollectionsTest, NamesAreFoundWithAndWithoutCase) {
    struct Named {
        std::string name;
        const std::string& Name() const { return name; }
    } door{"Door"}, bigDoor{"BIG DOOR"};
    std::vector<const Named*> things{&bigDoor, &door};
    EXPECT_EQ(GetByName(things, "Door"), &door);
    EXPECT_EQ(GetByName(things, "door"), nullptr);
    EXPECT_EQ(GetWithName(things, "big door"), &bigDoor);
    // This search minds the case: "BIG DOOR" comes first in the list but does not contain "oor".
    EXPECT_EQ(GetWithNameContaining(things, "oor"), &door);

    std::map<std::string, int> map{{"door", 1}, {"Wall", 2}};
    EXPECT_EQ(*GetWithCaseInsensitiveNameOrNull(map, "DOOR"), 1);
    // The key "Wall" is not found even by its exact spelling, so maps searched this way need keys
    // in lower case.
    EXPECT_EQ(GetWithCaseInsensitiveNameOrNull(map, "Wall"), nullptr);
}

TEST(PoolTest, KeepsALimitedNumberOfObjectsAndResetsThem) {
    struct Thing final : IPoolable {
        // Refers to the counter in the pool, so resets are counted even for objects that the pool
        // does not keep.
        int& resets;
        explicit Thing(int& r) : resets(r) {}
        void Reset() override { resets++; }
    };
    struct Things final : AbstractPool<Thing> {
        int resets = 0;
        Things() : AbstractPool(16) {}
        std::unique_ptr<Thing> NewObject() override { return std::make_unique<Thing>(resets); }
    } pool;
    std::vector<std::unique_ptr<Thing>> used;
    for (int i = 0; i < 20; i++) used.push_back(pool.Obtain());
    // FreeAll has to pass over null entries, whereas Free throws for one.
    used.push_back(nullptr);
    // Taken before the list is moved away. The object survives as one of the 16 that the pool
    // keeps.
    Thing* first = used[0].get();
    pool.FreeAll(std::move(used));
    EXPECT_EQ(pool.Count(), 16u);
    // All 20 objects are reset, including the 4 that no longer fit.
    EXPECT_EQ(pool.resets, 20);
    // The object that was given back first is handed out first.
    EXPECT_EQ(pool.Obtain().get(), first);
    EXPECT_THROW(pool.Free(nullptr), std::invalid_argument);
}

TEST(FlagsTest, FindsAndRemovesBits) {
    enum E { None = 0, A = 1, B = 2, C = 4 };
    // One common bit is enough: 3 & 6 is 2.
    EXPECT_TRUE(FlagUtils::Has<int>(A | B, B | C));
    EXPECT_FALSE(FlagUtils::Has<int>(A | B, None));
    // 12 is 1100 in binary, so its lowest set bit is 4, with two zeros to the right of it.
    EXPECT_EQ(FlagUtils::GetRightmostFlag(12), 4);
    EXPECT_EQ(FlagUtils::RemoveFlag(7, 2), 5);
    EXPECT_EQ(FlagUtils::GetCountZeroBitsOnTheRight(12), 2);
    EXPECT_EQ(FlagUtils::GetCountZeroBitsOnTheRight(0), 32);
    EXPECT_EQ(FlagUtils::GetLast<BooleanOperatorType>(), BooleanOperatorType::LessOrEqualThen);
}

TEST(ComparisonTest, EachOperatorComparesTwoNumbers) {
    using enum BooleanOperatorType;
    EXPECT_TRUE(Check(GreaterThen, 2, 1));
    EXPECT_FALSE(Check(LessThen, 2, 2));
    EXPECT_TRUE(Check(LessOrEqualThen, 2, 2));
    EXPECT_TRUE(Check(Equal, 0.1f + 0.2f, 0.3f));
    EXPECT_TRUE(Check(Equal, 0.f, 0.f));
    // Whatever tolerance Equal has must stay below 0.0001 for numbers near 1.
    EXPECT_FALSE(Check(Equal, 1.f, 1.0001f));
    EXPECT_THROW(Check(static_cast<BooleanOperatorType>(9), 1, 1), std::out_of_range);
}

TEST(GeometryTest, ShapesIncludeTheirEdgesAndAnglesAreClamped) {
    // The last two arguments are the full width and height, so the half axes are 2 and 1. The
    // point (2, 0.1) gives 1 + 0.01, just more than the 1 of the edge.
    Ellipse ellipse(0, 0, 4, 2);
    EXPECT_TRUE(ellipse.Contains({2, 0}));
    EXPECT_FALSE(ellipse.Contains({2, 0.1f}));
    EXPECT_EQ(ellipse.NormalizedToPointOnEllipse({0, 1}), (Vector2{0, 1}));
    EXPECT_NEAR(Ellipse(0, 0, 2, 2).Circumference(), 2 * Pi, 1e-5f);

    using AngleUtils::ClampAngle;
    // 350 is the same direction as -10 and thus on the limit. It comes back as it was given, not
    // as -10.
    EXPECT_EQ(ClampAngle(350, -10, 10), 350);
    EXPECT_EQ(ClampAngle(30, -10, 10), 10);
    // 200 is the same as -160, which is 150 away from -10 but 170 from 10, so the nearer limit is
    // -10.
    EXPECT_EQ(ClampAngle(200, -10, 10), -10);
    EXPECT_TRUE(IsInside(Rect{0, 0, 2, 1}, Rect{0, 0, 2, 1}));
    EXPECT_FALSE(IsInside(Rect{0, 0, 2.1f, 1}, Rect{0, 0, 2, 1}));
}

TEST(LayerMasksTest, RangedWeaponsHitAllLayersExceptThree) {
    // Counts the zeros over the whole width of the mask, so bits that belong to no layer must be
    // set as well.
    EXPECT_EQ(std::popcount(~LayerMasks::RangeWeaponHitTargets), 3);
    EXPECT_FALSE(Layers::Has(LayerMasks::RangeWeaponHitTargets, Layers::AiLayer));
    EXPECT_TRUE(Layers::Has(LayerMasks::RangeWeaponHitTargets, Layers::ZombieHeadLayer));
}

TEST(TimeTextsTest, BeginWithTheLargestUnitThatIsNeeded) {
    struct Case {
        double seconds;
        const char *clock, *compact;
    };
    // The clock turns 8.5 into 08 and 9.5 into 10, as rounding halves to even does, yet 59.9 stays
    // at 59. The compact text drops the fraction. 90061 is 86400 + 3600 + 60 + 1, one of each
    // unit.
    for (auto& [seconds, clock, compact] : {Case{0, "00", "0s"},
                                            {4, "04", "4s"},
                                            {8.5, "08", "8s"},
                                            {9.5, "10", "9s"},
                                            {59.9, "59", "59s"},
                                            {75, "01:15", "1m 15s"},
                                            {3725, "01:02:05", "1h 2m 5s"},
                                            {90061, "01:01:01:01", "1d 1h 1m 1s"}}) {
        EXPECT_EQ(TimeUtils::TimeSpanToString(seconds), clock);
        EXPECT_EQ(TimeUtils::TimeSpanToFormattedString(seconds), compact);
    }
    EXPECT_EQ(ExtensionFormat::TimeLeftFormat(125), "2:05");
    // Minutes are the largest unit here, so an hour is 60 minutes and does not become 1:00:00.
    EXPECT_EQ(ExtensionFormat::TimeLeftFormat(3600), "60:00");
}

} // namespace
