// While the game grows, a binding whose class needs something that nobody binds is left out and listed. When nothing is
// left out any more this file goes, with `Binding::lacks`, `Injection::LookAhead` and the calls of `IsGap`. What is missing
// is an error then.
#include "engine/container/container.h"

void* Injection::LookAhead(TypeId need) {
    // References must refer to something; nobody looks at it.
    alignas(std::max_align_t) static char nothing[sizeof(std::max_align_t)];
    if (need) needs_->push_back(need);
    if (--expected_ == 0) throw LookedAhead();
    return nothing;
}

namespace {

/// What the constructor and `Construct` of a class can not do without.
const std::vector<TypeId>& NeedsOf(const ClassInfo& type) {
    static std::unordered_map<const ClassInfo*, std::vector<TypeId>> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    std::vector<TypeId>& needs = known[&type];
    auto lookAhead = [&needs](auto ask) {
        Injection injection(needs);
        try {
            ask(injection);
        } catch (const LookedAhead&) {
        }
    };
    if (type.make) lookAhead([&](Injection& injection) { type.make(injection); });
    if (type.finish) lookAhead([&](Injection& injection) { type.finish(nullptr, injection); });
    return needs;
}

} // namespace

std::string Container::Lacks(const ClassInfo& type, std::vector<TypeId> given) const {
    auto canGive = [&](TypeId need) {
        for (const Container* level = this; level; level = level->parent_.get())
            if (auto entries = level->entries_.find(need); entries != level->entries_.end())
                for (auto& entry : entries->second)
                    if (entry.binding->lacks.empty() && (!entry.binding->into || entry.binding->into(type.type))) return true;
        return false;
    };
    std::string lacks;
    for (TypeId need : NeedsOf(type)) {
        if (auto argument = std::find(given.begin(), given.end(), need); argument != given.end()) given.erase(argument);
        else if (!canGive(need)) lacks += (lacks.empty() ? "needs " : ", ") + NameOf(need) + (HasBinding(need) ? " (a gap itself)" : "");
    }
    return lacks;
}

void Container::FindGaps() {
    for (bool found = true; found;) {
        found = false;
        for (Binding& binding : bindings_) {
            const Maker& maker = *binding.maker;
            if (!binding.lacks.empty() || !maker.asks || maker.instance) continue;
            std::vector<TypeId> given = maker.later;
            for (auto& argument : maker.arguments) given.push_back(argument.type);
            binding.lacks = Lacks(*maker.asks, std::move(given));
            found |= !binding.lacks.empty();
        }
    }
}

bool Container::IsGap(const ClassInfo& type, std::vector<TypeId> given) {
    std::string lacks = Lacks(type, std::move(given));
    if (lacks.empty()) return false;
    std::string name = NameOf(type.type);
    if (std::none_of(gaps_.begin(), gaps_.end(), [&](auto& gap) { return gap.name == name; })) Gap(name, lacks);
    return true;
}

std::vector<GapRow> Container::Gaps() const {
    std::vector<GapRow> all = gaps_;
    for (const Binding& binding : bindings_)
        if (!binding.lacks.empty()) all.push_back({NameOf(binding.maker->asks->type), binding.lacks});
    return all;
}
