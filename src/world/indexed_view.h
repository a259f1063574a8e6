#pragma once

#include "engine/interface.h"

/// A view whose index is unique among the views of its type in a location. The index leads to the saved entity.
struct IIndexedView : Interface {
    virtual int Index() const = 0;
    virtual void Index(int index) = 0;
};
