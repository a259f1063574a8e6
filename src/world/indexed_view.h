#pragma once

#include "engine/interface.h"

/// A view with its own index among the views of its type in a location. The index leads it to its saved entity.
struct IIndexedView : Interface {
    virtual int Index() const = 0;
    virtual void Index(int index) = 0;
};
