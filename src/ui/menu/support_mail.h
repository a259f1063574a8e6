#pragma once

#include "engine/device/mail_service.h"
#include "engine/time/date_time.h"

class Resources;
class SignalBus;

namespace SupportMailUtil {

/// A mail that players complete and send.
Mail GenerateMail(Resources& resources, const IDevice& device, const DateTimeOffset& utcNow);
/// In the device's mail program. Nobody can tell whether one opens, so the player reads the address too.
void Write(const Mail& mail, IMailService& service, SignalBus& bus);

} // namespace SupportMailUtil
