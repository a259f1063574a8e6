// Views that repeat, such as rows of a list or slots of a container. A collection makes them from a template and keeps
// track of them.
//
// `Params` are passed to `view.Parametrize(…)` after a view is made and before it is shown.
#pragma once

#include "engine/container/container.h"
#include "engine/windows/ui_view.h"

#include <algorithm>

/// Base class of collections that create views from a template.
class ViewMaker : public Component {
public:
    Template viewTemplate;
    Ref<Transform> collectionRoot; // by default the component's own object
    DERIVED_FIELDS(ViewMaker, Component, viewTemplate, collectionRoot)

protected:
    SceneObject& Root() const { return collectionRoot ? collectionRoot->GetObject() : GetObject(); }
    SceneObject& MakeCopy(SceneObject* parent) const;

private:
    Needed<Container> container_{this};
};

template <class TView>
class UiCollectionBase : public ViewMaker {
public:
    virtual int Count() const = 0;
    virtual void Clear() = 0;

protected:
    template <class... P>
    TView& Make(P&&... parameters) {
        TView* view = MakeCopy(nullptr).template Get<TView>();
        if (!view)
            throw std::logic_error("[ViewMaker] The template " + viewTemplate.name + " has no view of the right class");
        Prepare(*view, std::forward<P>(parameters)...);
        return *view;
    }
    template <class... P>
    void Prepare(TView& view, P&&... parameters) {
        if constexpr (sizeof...(P) > 0) view.Parametrize(std::forward<P>(parameters)...);
        view.SetParent(&Root().GetTransform());
        view.Show();
    }
};

/// The views in order of creation.
template <class TView, class... Params>
class UiListCollection : public UiCollectionBase<TView> {
public:
    TView& Create(Params... parameters) { return *views_.emplace_back(&this->Make(std::move(parameters)...)); }
    int Count() const override { return static_cast<int>(views_.size()); }
    TView& operator[](size_t index) const { return *views_.at(index); }
    void RemoveAt(size_t index) {
        views_.at(index)->Destroy();
        views_.erase(views_.begin() + index);
    }
    void Remove(TView& view) { RemoveAt(std::ranges::find(views_, &view) - views_.begin()); }
    void Clear() override {
        while (!views_.empty()) RemoveAt(views_.size() - 1);
    }
    auto begin() const { return views_.begin(); }
    auto end() const { return views_.end(); }

protected:
    std::vector<TView*> views_;
};

/// A list whose length can be set. If it gets shorter, the oldest views are removed.
template <class TView>
class UiResizableListCollection : public UiListCollection<TView> {
public:
    void Resize(int size) {
        while (this->Count() < size) this->Create();
        while (this->Count() > size) this->RemoveAt(0);
    }
};

/// Hides views instead of destroying them, and uses them again.
template <class TView, class... Params>
class UiPooledCollection : public UiCollectionBase<TView> {
public:
    TView& Create(Params... parameters) {
        if (pool_.empty()) return *views_.emplace_back(&this->Make(std::move(parameters)...));
        TView& view = *pool_.front();
        pool_.pop_front();
        this->Prepare(view, std::move(parameters)...);
        return *views_.emplace_back(&view);
    }
    void Despawn(TView& view) {
        if (!std::erase(views_, &view)) return;
        view.Hide();
        OnDespawn(view);
        pool_.push_back(&view);
    }
    int Count() const override { return static_cast<int>(views_.size()); }
    void Clear() override {
        while (!views_.empty()) Despawn(*views_.front());
    }
    auto begin() const { return views_.begin(); }
    auto end() const { return views_.end(); }

protected:
    virtual void OnDespawn(TView&) {}

private:
    std::vector<TView*> views_;
    std::deque<TView*> pool_;
};

/// Keeps each view under the key with which it was made, in order of creation. The key is the first parameter.
template <class TKey, class TView, class... Params>
class UiUniqueCollection : public UiCollectionBase<TView> {
public:
    TView& Create(TKey key, Params... parameters) {
        if (Contains(key)) throw std::logic_error("[UiUniqueCollection] There is already a view with this key");
        return *views_.emplace_back(key, &this->Make(key, std::move(parameters)...)).second;
    }
    bool Contains(const TKey& key) const { return Find(key); }
    /// Null if there is no such key.
    TView* Find(const TKey& key) const {
        auto found = std::ranges::find_if(views_, [&](auto& entry) { return entry.first == key; });
        return found == views_.end() ? nullptr : found->second;
    }
    void Remove(const TKey& key) {
        if (TView* view = Find(key)) view->Destroy();
        std::erase_if(views_, [&](auto& entry) { return entry.first == key; });
    }
    int Count() const override { return static_cast<int>(views_.size()); }
    void Clear() override {
        for (auto& [key, view] : std::exchange(views_, {})) view->Destroy();
    }
    auto begin() const { return views_.begin(); }
    auto end() const { return views_.end(); }

private:
    std::vector<std::pair<TKey, TView*>> views_;
};

/// The views that the file already contains on and below this object. Creates no new ones.
template <class TView>
class UiStaticCollection : public Component {
public:
    int Count() const { return static_cast<int>(views_.size()); }
    TView& operator[](size_t index) const { return *views_.at(index); }
    void RemoveAt(size_t index) {
        views_.at(index)->Destroy();
        views_.erase(views_.begin() + index);
    }
    /// Forgets the views, but does not remove them.
    void Clear() { views_.clear(); }
    /// The view under a key, or null.
    template <class TKey>
    TView* Find(const TKey& key) const {
        auto found = std::ranges::find_if(views_, [&](auto& view) { return view->Key() == key; });
        return found == views_.end() ? nullptr : found->Get();
    }
    auto begin() const { return views_.begin(); }
    auto end() const { return views_.end(); }

    DERIVED_FIELDS(UiStaticCollection, Component, (views_, Near()))

private:
    std::vector<Ref<TView>> views_;
};
