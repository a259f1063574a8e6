#pragma once

#include "engine/container/service.h"
#include "engine/device/device.h"

struct Mail {
    std::string Email, Subject, Body;
};

struct IMailService : Interface {
    /// Opens the device's mail program with a new mail.
    virtual void Open(const Mail& mail) = 0;
};

class MailService final : public Implements<IMailService> {
public:
    explicit MailService(IDevice& device) : device_(device) {}
    void Open(const Mail& mail) override;

private:
    IDevice& device_;
};
