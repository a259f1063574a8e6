#include "engine/streams/observers.h"

struct AnyObservers::List {
    std::vector<std::shared_ptr<void>> slots;
    std::vector<std::shared_ptr<void>> ended; // callbacks that ended while they may be running; their slots are null
    int walks = 0;

    void Remove(const void* callback) {
        auto found = callback ? std::ranges::find(slots, callback, &std::shared_ptr<void>::get) : slots.end();
        if (found == slots.end()) return;
        if (walks) {
            ended.push_back(std::move(*found));
        } else {
            auto last = std::move(*found); // destroyed after `erase`, as its destructor may change the list
            slots.erase(found);
        }
    }
};

AnyObservers::AnyObservers() = default;
AnyObservers::AnyObservers(AnyObservers&&) noexcept = default;
AnyObservers& AnyObservers::operator=(AnyObservers&&) noexcept = default;
AnyObservers::~AnyObservers() = default;

size_t AnyObservers::Count() const {
    return list_ ? list_->slots.size() - std::ranges::count(list_->slots, nullptr) : 0;
}

Subscription AnyObservers::Keep(std::shared_ptr<void> callback) {
    if (!list_) list_ = std::make_shared<List>();
    list_->slots.push_back(callback);
    return Subscription([list = std::weak_ptr(list_), slot = std::weak_ptr(callback)] {
        if (auto alive = list.lock()) alive->Remove(slot.lock().get());
    });
}

void AnyObservers::Walk(void (*call)(void* visit, void* callback), void* visit) const {
    if (!list_ || list_->slots.empty()) return;
    struct Mark {
        std::shared_ptr<List> list; // outlives the owner if a callback destroys it
        explicit Mark(std::shared_ptr<List> l) : list(std::move(l)) { list->walks++; }
        ~Mark() {
            if (--list->walks || list->ended.empty()) return;
            std::erase(list->slots, nullptr);
            auto last = std::move(list->ended); // destroyed at the end, as their destructors may change the list
        }
    };
    Mark mark(list_);
    const auto& slots = mark.list->slots;
    for (size_t i = 0, count = slots.size(); i < count; i++)
        if (void* callback = slots[i].get()) call(visit, callback);
}
