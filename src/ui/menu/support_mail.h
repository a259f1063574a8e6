#pragma once

#include "foundation/vzutils/time/date_time.h"
#include "foundation/vzutils/web/mail_service.h"

class Resources;

namespace SupportMailUtil {

/// A mail that players complete and send.
Mail GenerateMail(Resources& resources, const IDevice& device, const DateTimeOffset& utcNow);

} // namespace SupportMailUtil
