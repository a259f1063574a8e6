#pragma once

/// The base of all interfaces: `struct ITrainService : Interface { … };`
struct Interface {
    virtual ~Interface() = default;
};
