#include "engine/streams/observers.h"

struct AnyObservers::List {
    std::vector<std::shared_ptr<void>> slots;
    int walks = 0;

    void Remove(const void* callback) {
        auto found = callback ? std::ranges::find(slots, callback, &std::shared_ptr<void>::get) : slots.end();
        if (found == slots.end()) return;
        if (walks) {
            found->reset();
        } else {
            auto last = std::move(*found); // the callback's own things end after the list is whole again
            slots.erase(found);
        }
    }
};

AnyObservers::AnyObservers() : list_(std::make_shared<List>()) {}
AnyObservers::AnyObservers(const AnyObservers&) = default;
AnyObservers& AnyObservers::operator=(const AnyObservers&) = default;
AnyObservers::~AnyObservers() = default;

size_t AnyObservers::Count() const { return list_->slots.size() - std::ranges::count(list_->slots, nullptr); }

Subscription AnyObservers::Keep(std::shared_ptr<void> callback) {
    list_->slots.push_back(callback);
    return Subscription([list = std::weak_ptr(list_), slot = std::weak_ptr(callback)] {
        if (auto alive = list.lock()) alive->Remove(slot.lock().get());
    });
}

void AnyObservers::Walk(void (*call)(void* visit, void* callback), void* visit) const {
    struct Mark {
        List& list;
        explicit Mark(List& l) : list(l) { list.walks++; }
        ~Mark() {
            if (--list.walks == 0) std::erase(list.slots, nullptr);
        }
    };
    auto list = list_; // outlives the owner if a callback destroys it
    Mark mark(*list);
    for (size_t i = 0, count = list->slots.size(); i < count; i++)
        if (auto slot = list->slots[i]) call(visit, slot.get());
}
