#include "services/nicknames.h"

#include "engine/container/named_services.h"
#include "engine/data/collections.h"

void NicknameService::Initialize() {
    auto all = nicknameDao_.GetAllNicknames().names;
    std::set<std::string> different(all.begin(), all.end());
    left_ = names_ = {different.begin(), different.end()};
}

std::string NicknameService::GetRandomNickname() {
    return left_.empty() ? "" : RemoveWithSwapAtIndex(left_, random_.Range(0, static_cast<int>(left_.size())));
}

REGISTER_SERVICE(LocalStorageNicknameDao)
REGISTER_SERVICE(NicknameService)
