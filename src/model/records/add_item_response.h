#pragma once

#include "model/uid.h"

ENUM(AddItemError, NoFreeSlots)

struct AddItemResponse {
    using ErrorType = AddItemError;

    bool Success = false;
    ErrorType Error{};
    int MissingSlots = 0;      // of the container that was tried first
    Uid CreateOrUpdateItemUid; // the last stack that was filled or created
};
