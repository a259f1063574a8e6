#pragma once

/// A view that keeps its number among its kind in a location, by which it finds its saved entity again.
class IIndexedView {
public:
    virtual ~IIndexedView() = default;
    virtual int Index() const = 0;
    virtual void Index(int index) = 0;
};
