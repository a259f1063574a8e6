#pragma once

/// A view with its own index among the views of its type in a location. The index leads it to its saved entity.
class IIndexedView {
public:
    virtual ~IIndexedView() = default;
    virtual int Index() const = 0;
    virtual void Index(int index) = 0;
};
