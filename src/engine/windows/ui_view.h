// A piece of UI that a controller shows and hides.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/interface.h"

/// An element of a view that can be found by name and highlighted.
struct IUiElement : Interface {
    virtual std::string Name() const = 0;
    /// The `InstanceId` of its scene object.
    virtual int64_t Id() const = 0;
    virtual void Highlight() = 0;
    virtual void Reset() = 0;
};

class UiElementView : public Component, public IUiElement {
public:
    int64_t Id() const override { return GetObject().InstanceId(); }
};

struct IUiView : Interface {
    virtual bool IsShow() const = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual std::vector<IUiElement*> GetUiElements() const = 0;
    /// 0 is in front of all its siblings.
    virtual void SetOrder(int index) = 0;
    /// Keeps the position relative to the parent.
    virtual void SetParent(Transform* parent) = 0;
    virtual void Destroy() = 0;
};

class UiView : public Widget, public IUiView {
public:
    bool IsShow() const override { return isShow_; }
    void Show() override;
    void Hide() override;
    std::vector<IUiElement*> GetUiElements() const override { return GetObject().GetAllInChildren<IUiElement>(); }
    void SetOrder(int index) override;
    void SetParent(Transform* parent) override { GetTransform().Parent(parent, false); }
    void Destroy() override { GetObject().Destroy(); }

protected:
    virtual void OnShow() {}
    virtual void OnHide() {}

private:
    bool isShow_ = false;
};
