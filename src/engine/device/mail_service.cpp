/*
 * Hands a mail to the device as a `mailto:` address. Each part is escaped, so that an `&` in a
 * subject does not start a new field.
 */
#include "engine/device/mail_service.h"

#include "engine/net/http.h"

void MailService::Open(const Mail& mail) {
    device_.OpenUrl("mailto:" + UrlEscape(mail.Email) + "?subject=" + UrlEscape(mail.Subject) +
                    "&body=" + UrlEscape(mail.Body));
}
