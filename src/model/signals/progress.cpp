/*
 * Builds the signal that tells where a purchase came from, joining the names of the sources with
 * "|", or returns none without sources.
 */
#include "model/signals/progress.h"

#include "engine/data/text.h"

std::optional<SignalIapSuccessPurchase> SignalIapSuccessPurchase::Build(EProductName product,
                                                                        std::span<const EIapSourceType> sources) {
    if (sources.empty()) return std::nullopt;
    std::vector<std::string> names;
    for (auto source : sources) names.push_back(NameOf(source));
    return SignalIapSuccessPurchase{product, Join(names, "|")};
}
