#pragma once

#include "engine/device/mail_service.h"
#include "engine/time/date_time.h"

class Resources;

namespace SupportMailUtil {

/// A mail that players complete and send.
Mail GenerateMail(Resources& resources, const IDevice& device, const DateTimeOffset& utcNow);

} // namespace SupportMailUtil
