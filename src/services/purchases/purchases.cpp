/*
 * Writes a purchase signal as text in two lines, the second for the store's failure: product,
 * reason and message, or "null" if the store reported none.
 */
#include "services/purchases/purchases.h"

#include "engine/data/text.h"

std::string ToText(const SignalInAppPurchase& signal) {
    std::string reason = "null";
    if (auto& failure = signal.FailureReason)
        reason = Format("{0}: {1}, {2}: {3}, {4}: {5}", "productId", failure->productId, "reason", failure->reason,
                        "message", failure->message);
    return Format("{0}: {1}, {2}: {3}, {4}: {5},\n {6}: {7}", "ProductName", signal.ProductName, "State", signal.State,
                  "ErrorCode", signal.ErrorCode, "FailureReason", reason);
}
