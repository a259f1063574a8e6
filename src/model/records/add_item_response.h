#pragma once

#include "model/uid.h"

ENUM(AddItemError, NoFreeSlots)

struct AddItemResponse {
    using ErrorType = AddItemError;

    bool Success = false;
    ErrorType Error{};
    Uid CreateOrUpdateItemUid; // the last stack that was filled or made
};
