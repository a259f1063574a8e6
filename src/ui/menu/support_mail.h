#pragma once

#include "engine/device/mail_service.h"
#include "engine/time/date_time.h"

class Resources;
class SignalBus;

namespace SupportMailUtil {

/// A mail to support, for the player to complete.
Mail GenerateMail(Resources& resources, const IDevice& device, const DateTimeOffset& utcNow);
/// Opens the device's mail program. The game cannot tell whether one opens, so it also shows the address.
void Write(const Mail& mail, IMailService& service, SignalBus& bus);

} // namespace SupportMailUtil
