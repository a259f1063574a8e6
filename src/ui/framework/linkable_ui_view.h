// UI that shows the state of one entity, and unlinks itself when the entity is destroyed.
#pragma once

#include "engine/ecs/context.h"
#include "engine/windows/view_collections.h"
#include "world/linkable.h"

template <class TEntity>
class LinkableUiView : public UiView, public ILinkable {
public:
    /// Unlink the view before you link it to another entity.
    void Link(Entity& entity, AContext& context) override {
        if (!dynamic_cast<Context<TEntity>*>(&context))
            throw std::logic_error("An entity of another context was linked to a view of " + GetObject().Path());
        Link(static_cast<TEntity&>(entity));
    }
    void Link(TEntity& entity) {
        entity_ = &entity;
        destroyed_ = entity.OnDestroy([this](Entity&) { Forget(true); });
        Listen(entity);
    }
    void Unlink() {
        if (!entity_) return;
        Unlisten(*entity_);
        Forget(true);
    }
    TEntity* LinkedEntity() const { return entity_; }

    virtual void Reset() = 0; // clears what the entity has filled in

    ::Transform* LinkTransform() const override { return IsDestroyed() ? nullptr : &GetTransform(); }
    int64_t Hash() const override { return GetTransform().InstanceId(); }
    const std::vector<Ref<CachedComponent>>& CachedComponents() const override { return cachedComponents_; }

    DERIVED_FIELDS(LinkableUiView, Component, cachedComponents_)

protected:
    virtual void Listen(TEntity& entity) = 0;
    virtual void Unlisten(TEntity& entity) = 0;
    /// Removes the listeners, as the entity may outlive the view.
    void OnDestroyed() override {
        if (entity_) Unlisten(*entity_);
        Forget(false);
    }

private:
    void Forget(bool reset) {
        entity_ = nullptr;
        auto last = std::move(destroyed_);
        if (reset) Reset();
    }

    TEntity* entity_ = nullptr;
    Subscription destroyed_;
    std::vector<Ref<CachedComponent>> cachedComponents_;
};

/// A linkable view that only listens to its entity: `listening_ += entity.Listen(*this);`
template <class TEntity>
class ListeningUiView : public LinkableUiView<TEntity> {
protected:
    void Unlisten(TEntity&) override { listening_.Clear(); }
    Subscriptions listening_;
};

/// A list of linkable views with a given length. New views are hidden or shown as in their template.
template <class TView>
class UiLinkableMonoCollectionBase : public ViewMaker {
public:
    TView& Create() {
        TView& view = *MakeCopy(&Root()).template Get<TView>();
        view.Reset();
        return view;
    }
    void Resize(int size) {
        while (Count() < size) items_.push_back(&Create());
        while (Count() > size) RemoveAt(items_.size() - 1);
    }
    void RemoveAt(size_t index) {
        TView* view = items_.at(index);
        items_.erase(items_.begin() + index);
        view->Unlink();
        view->Destroy();
    }
    void Clear() { Resize(0); }
    void UnlinkAll() {
        for (TView* view : items_) view->Unlink();
    }
    int Count() const { return static_cast<int>(items_.size()); }
    TView& operator[](size_t index) const { return *items_.at(index); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

private:
    std::vector<TView*> items_;
};

/// A fixed set of linkable views, laid out in a template.
template <class TView>
class UiStaticLinkableMonoCollectionBase : public UiStaticCollection<TView> {
public:
    void UnlinkAll() {
        for (auto& view : *this) view->Unlink();
    }

protected:
    void OnLinked() override {
        for (auto& view : *this) view->Reset();
    }
};
