/*
 * Lets enemies wait by the game clock, act by chance and head for a target in short stretches. A
 * wait turns its delay into an end time when it starts, then compares the clock with it in each
 * turn. The builder functions set up a task's callbacks before they hand it over to the tree.
 */
#include "enemies/tree_nodes.h"

#include "engine/ecs/interval_execute_system.h"
#include "engine/math/random.h"

// `DelayFunc` must be set before the wait starts, because calling an empty std::function throws.
void WaitCustomTimeWithProvider::OnStart() { endTime_ = time_.Time() + DelayFunc(); }

ETaskStatus WaitCustomTimeWithProvider::OnUpdate() {
    // The comparison is strict: a wait of 2 seconds begun at 5 still continues at exactly 7.
    if (endTime_ < time_.Time()) return ETaskStatus::Success;
    if (ContinueLogic) ContinueLogic();
    return ETaskStatus::Continue;
}

WaitTimeWithProvider::WaitTimeWithProvider(ITimeProvider& time) : WaitCustomTimeWithProvider(time) {
    // Reads `Delay` through `this` when a wait starts, so a new value counts from the next wait
    // on.
    DelayFunc = [this] { return Delay; };
}

void WaitTimeWithProvider::OnStart() {
    WaitCustomTimeWithProvider::OnStart();
    if (StartLogic) StartLogic();
}

ETaskStatus CustomRandomChance::OnUpdate() {
    return chance_() > random_.Value() ? ETaskStatus::Success : ETaskStatus::Failure;
}

TreeBuilder& BehaviourTreeBuilderExtensions::WaitTime(TreeBuilder& tree, std::string name, ITimeProvider& time,
                                                      float delay, std::function<void()> startLogic,
                                                      std::function<void()> continueLogic) {
    auto wait = std::make_unique<WaitTimeWithProvider>(time);
    wait->Delay = delay;
    wait->StartLogic = std::move(startLogic);
    wait->ContinueLogic = std::move(continueLogic);
    return tree.Add(std::move(name), std::move(wait));
}

TreeBuilder& BehaviourTreeBuilderExtensions::WaitCustomTime(TreeBuilder& tree, std::string name, ITimeProvider& time,
                                                            std::function<float()> delayFunc,
                                                            std::function<void()> continueLogic) {
    auto wait = std::make_unique<WaitCustomTimeWithProvider>(time);
    wait->DelayFunc = std::move(delayFunc);
    wait->ContinueLogic = std::move(continueLogic);
    return tree.Add(std::move(name), std::move(wait));
}

TreeBuilder& BehaviourTreeBuilderExtensions::Repeater(TreeBuilder& tree, std::string name) {
    // Without `::`, the name would mean the enclosing namespace's function instead of the task
    // type.
    return tree.Add(std::move(name), std::make_unique<::Repeater>());
}

TreeBuilder& BehaviourTreeBuilderExtensions::SelectorRepeater(TreeBuilder& tree, std::string name) {
    return tree.Add(std::move(name), std::make_unique<::SelectorRepeater>());
}

TreeBuilder& BehaviourTreeBuilderExtensions::RandomChance(TreeBuilder& tree, std::string name, IRandomProvider& random,
                                                          std::function<float()> chance) {
    return tree.Add(std::move(name), std::make_unique<CustomRandomChance>(random, std::move(chance)));
}

Vector3 NavigationUtils::CalculateDesiredPosition(const Vector3& position, const Vector3& target) {
    Vector3 way = target - position;
    // From (0, 0, 0) towards (30, 0, 0) this gives (10, 0, 0). A target exactly 10 away is
    // returned itself.
    return way.SqrMagnitude() <= FleeRadius * FleeRadius ? target : position + way.Normalized() * FleeRadius;
}
