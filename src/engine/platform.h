// Created once, beside the engine: files, the network, and services such as the store.
#pragma once

#include "engine/engine.h"
#include "engine/files/preferences_file.h"
#include "engine/net/background.h"
#include "engine/net/http.h"
#include "engine/net/sockets.h"
#include "engine/store/ads_sdk.h"
#include "engine/store/analytics_sdk.h"
#include "engine/store/local_notifications.h"
#include "engine/store/review_sdk.h"
#include "engine/store/store.h"

/// The store and similar services are only simulated. Destroy the platform before the engine, because its threads post
/// to the engine's main thread.
class Platform {
public:
    Platform(Engine& engine, std::shared_ptr<IFiles> disk);
    ~Platform();

private:
    std::shared_ptr<IFiles> disk_;

public:
    IFiles& files;
    Preferences preferences;
    Http http;
    Sockets sockets;
    Background background;
    StoreEmulator store;
    NoAdsSdk ads;
    AnalyticsEmulator analytics;
    ReviewEmulator review;
    NotificationsEmulator notifications;
};
