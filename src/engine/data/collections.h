// What the standard library lacks for lists and maps.
#pragma once

#include "engine/data/text.h"
#include "engine/math/random.h"

#include <algorithm>

// --- fast removal, which changes the order: the last element fills the gap ---

template <class List>
auto RemoveWithSwapAtIndex(List& list, size_t index) {
    std::swap(list.at(index), list.back());
    auto removed = std::move(list.back());
    list.pop_back();
    return removed;
}

template <class List, class Condition>
bool RemoveWithSwapFirst(List& list, Condition condition) {
    auto found = std::ranges::find_if(list, condition);
    if (found == list.end()) return false;
    RemoveWithSwapAtIndex(list, found - list.begin());
    return true;
}

template <class List, class Condition>
size_t RemoveAllWithSwap(List& list, Condition condition) {
    size_t before = list.size();
    for (size_t i = 0; i < list.size();)
        if (condition(list[i])) RemoveWithSwapAtIndex(list, i);
        else i++;
    return before - list.size();
}

// --- sorting and splitting; equal elements may change their order ---

template <class List>
void Shuffle(List& list, IRandomProvider& random) {
    for (size_t n = list.size(); n > 1; n--) std::swap(list[random.Range(0, static_cast<int>(n))], list[n - 1]);
}

/// Sorts with the smallest element first.
template <class List, class Less = std::less<>>
void MinHeapSort(List& list, Less less = {}) {
    std::make_heap(list.begin(), list.end(), less);
    std::sort_heap(list.begin(), list.end(), less);
}
/// Sorts with the largest element first.
template <class List, class Less = std::less<>>
void MaxHeapSort(List& list, Less less = {}) {
    MinHeapSort(list, [&](const auto& a, const auto& b) { return less(b, a); });
}

/// Starts a new list at each element for which `starts` is true: [1, 5, 2, 3, 6, 1], cut at numbers above 4, gives [1],
/// [5, 2, 3], [6, 1].
template <class List, class Starts>
auto SplitBy(const List& list, Starts starts) {
    std::vector<std::vector<typename List::value_type>> runs;
    for (const auto& element : list) {
        if (runs.empty() || starts(element)) runs.emplace_back();
        runs.back().push_back(element);
    }
    return runs;
}

template <class List, class Condition>
int FindIndex(const List& list, Condition condition) {
    auto found = std::ranges::find_if(list, condition);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

/// Writers fill `Second` while readers use `Main`; then the two are swapped.
template <class T>
class SwappableList {
public:
    const std::vector<T>& Main() const { return main_; }
    std::vector<T>& Second() { return second_; }
    void Swap() {
        main_.swap(second_);
        second_.clear();
    }

private:
    std::vector<T> main_, second_;
};

// --- texts and named objects ---

inline bool SameIgnoringCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && ToLower(a) == ToLower(b);
}

template <class List>
bool ContainsIgnoreCase(const List& texts, std::string_view text) {
    return std::ranges::any_of(texts, [&](const auto& other) { return SameIgnoringCase(other, text); });
}

template <class T>
bool AddIfNotPresent(std::vector<T>& list, const T& element) {
    if (std::ranges::find(list, element) != list.end()) return false;
    list.push_back(element);
    return true;
}
template <class T>
std::vector<T> AddAndReturn(std::vector<T> list, const std::vector<T>& addition) {
    list.insert(list.end(), addition.begin(), addition.end());
    return list;
}

/// The first element whose name fits, or null. The lists hold pointers to objects with a `Name()`.
template <class List, class Fits>
auto GetByNameThat(const List& list, Fits fits) -> typename List::value_type {
    auto found = std::ranges::find_if(list, [&](const auto& thing) { return fits(std::string_view(thing->Name())); });
    return found == list.end() ? nullptr : *found;
}
template <class List>
auto GetByName(const List& list, std::string_view name) {
    return GetByNameThat(list, [&](std::string_view other) { return other == name; });
}
template <class List>
auto GetWithName(const List& list, std::string_view name) {
    return GetByNameThat(list, [&](std::string_view other) { return SameIgnoringCase(other, name); });
}
template <class List>
auto GetWithNameContaining(const List& list, std::string_view part) {
    return GetByNameThat(list, [&](std::string_view other) { return other.find(part) != std::string_view::npos; });
}

/// Null if there is no such key. The keys of the map must be in lower case.
template <class Map>
auto* GetWithCaseInsensitiveNameOrNull(Map& map, std::string_view name) {
    auto found = map.find(ToLower(name));
    return found == map.end() ? nullptr : &found->second;
}
