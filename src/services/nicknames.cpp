/*
 * Hands out nicknames in random order, each at most once until the list is refilled. Initialize
 * loads the names, GetRandomNickname removes its pick from left_, and names_ keeps the full list
 * for Dispose.
 */
#include "services/nicknames.h"

#include "engine/container/named_services.h"
#include "engine/data/collections.h"
#include "engine/math/random.h"

namespace {

struct NicknameService final : Implements<INicknameService, IInitializable, IDisposable> {
    void Initialize() override {
        auto all = nicknameDao_.GetAllNicknames().names;
        // A name that is stored twice would otherwise be handed out twice.
        std::set<std::string> different(all.begin(), all.end());
        left_ = names_ = {different.begin(), different.end()};
    }
    std::string GetRandomNickname() override {
        // The test for empty comes first, as there is no index to draw from an empty list.
        // Removing by swapping changes the order of left_, which does not matter for a random
        // pick.
        return left_.empty() ? "" : RemoveWithSwapAtIndex(left_, random_.Range(0, static_cast<int>(left_.size())));
    }
    /// Makes all names available again.
    void Dispose() override { left_ = names_; }

    INicknameDao& nicknameDao_ = Need();
    IRandomProvider& random_ = Need();
    std::vector<std::string> names_, left_;
};
REGISTER_SERVICE(NicknameService)

/// No nicknames are stored yet, so the list is empty.
struct LocalStorageNicknameDao final : Implements<INicknameDao> {
    NicknamesVo GetAllNicknames() override { return {}; }
};
REGISTER_SERVICE(LocalStorageNicknameDao)

} // namespace
