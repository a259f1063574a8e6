/*
 * Keeps an index of the elements of the window that SignalActiveWindow announced last, and looks
 * up paths in it. Until Initialize has subscribed and a signal has come, nothing is found. The
 * other lookups go through FindElement and turn its null into no action or 0.
 */
#include "engine/windows/ui_mapper.h"

#include "engine/data/text.h"

void UiMapperManager::Initialize() {
    subscription_ = bus_.Subscribe<SignalActiveWindow>(
        [this](const SignalActiveWindow& signal) {
            if (!signal.Window) return;
            // Filled aside and moved in last, so that a duplicate name throws while the previous
            // window's name and elements are still intact.
            std::map<std::string, Ref<IUiElement>, std::less<>> elements;
            for (IUiElement* element : signal.Window->GetUiElements())
                if (!elements.emplace(element->Name(), element).second)
                    throw std::logic_error(
                        Format("{0} has two elements called {1}", signal.Window->Name(), element->Name()));
            window_ = signal.Window->Name();
            elements_ = std::move(elements);
        },
        layer_);
}

IUiElement* UiMapperManager::FindElement(std::string_view path) const {
    auto parts = Split(path, '.');
    // Empty parts do not count: ".Shop..Buy" is the same as "Shop.Buy", while "Shop" alone throws.
    std::erase(parts, "");
    if (parts.size() != 2) throw std::invalid_argument(Format("[Path] Path to element not correct: {0}", path));
    auto found = parts[0] == window_ ? elements_.find(parts[1]) : elements_.end();
    return found == elements_.end() ? nullptr : found->second.Get();
}

void UiMapperManager::Highlight(std::string_view path) const {
    if (IUiElement* element = FindElement(path)) element->Highlight();
}

void UiMapperManager::Reset(std::string_view path) const {
    if (IUiElement* element = FindElement(path)) element->Reset();
}

int64_t UiMapperManager::GetElementId(std::string_view path) const {
    IUiElement* element = FindElement(path);
    return element ? element->Id() : 0;
}
