/*
 * Prepares a mail to support and passes it to the mail service. The address comes from the
 * "support" resource, while the device id and the UTC time are added to the text.
 */
#include "ui/menu/support_mail.h"

#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/device/this_game.h"
#include "model/signals/prompts.h"

namespace {

struct Support {
    std::string email;
    FIELDS(Support, (email, Required()))
};

} // namespace

Mail SupportMailUtil::GenerateMail(Resources& resources, const IDevice& device, const DateTimeOffset& utcNow) {
    std::time_t seconds = utcNow.ToUnixTimeSeconds();
    std::tm utc{};
    gmtime_r(&seconds, &utc);
    // std::tm counts years from 1900 and months from 0, so a year of 124 and a month of 0 are
    // written as 2024-01.
    std::string time = Format("{0:D4}-{1:D2}-{2:D2} {3:D2}:{4:D2}:{5:D2} +00:00", utc.tm_year + 1900, utc.tm_mon + 1,
                              utc.tm_mday, utc.tm_hour, utc.tm_min, utc.tm_sec);
    const std::string& id = device.Info().identifier;
    return {resources.Load<Support>("support").email, Format("{0} issue, ", ThisGame::Name) + id,
            Format("Hello, {0} \n \n \n \n Best regards, \n \n\nDevice id: ", ThisGame::Maker) + id +
                "\nUtc time: " + time};
}

void SupportMailUtil::Write(const Mail& mail, IMailService& service, SignalBus& bus) {
    service.Open(mail);
    ShowAlert(bus, "If no mail program opens, write to\n" + mail.Email);
}
