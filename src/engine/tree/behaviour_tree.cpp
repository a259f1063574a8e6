/*
 * Runs a tree turn by turn, from the root down. A ticked task is stamped with the turn's number
 * and stays in the tree's shared list from its start to its end. Once the root has returned,
 * started tasks with an older stamp are ended, so a branch that was left out still gets its exit
 * hook.
 */
#include "engine/tree/behaviour_tree.h"

ETaskStatus TreeTask::Tick() {
    turn_ = tree_->turn_;
    if (!started_) {
        if (!initialized_) OnInitialize();
        initialized_ = true;
        OnStart();
        started_ = true;
        tree_->started_.push_back(this);
    }
    ETaskStatus status = OnUpdate();
    if (status != ETaskStatus::Continue) End();
    return status;
}

void TreeTask::End() {
    if (!std::exchange(started_, false)) return;
    std::erase(tree_->started_, this);
    OnExit();
}

void TreeParent::Reset() {
    for (auto& child : children_) child->Reset();
    TreeTask::Reset();
}

ETaskStatus BehaviourTree::Tick(float seconds) {
    turn_++;
    seconds_ = seconds;
    ETaskStatus status = root_->Tick();
    if (status != ETaskStatus::Continue) Reset();
    // Goes backwards so that children end before their parents. The index is checked again because
    // an exit hook may shorten the list.
    for (size_t i = started_.size(); i-- > 0;)
        if (i < started_.size() && started_[i]->turn_ != turn_) started_[i]->End();
    return status;
}

void BehaviourTree::Reset() {
    while (!started_.empty()) started_.back()->End();
}

std::vector<std::string> BehaviourTree::UnderWay() const {
    std::vector<std::string> names;
    for (const TreeTask* task : started_) names.push_back(task->Name());
    return names;
}

float BehaviourTree::Random() const {
    if (!random_) throw std::logic_error("The tree " + name_ + " has no random numbers: call TreeBuilder::Random");
    return random_();
}
