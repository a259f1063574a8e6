/*
 * Answers from the saved location while it is fresh enough, and otherwise asks the web server. A
 * web answer is stamped with the local clock, saved and then passed on; a failure is logged and
 * leaves the saved copy unchanged.
 */
#include "engine/net/geo_location_service.h"

#include "engine/log/log.h"

static constexpr const char* Key = "GeoLoc";

std::optional<LocationVo> GeoLocationService::Remembered() const {
    if (!playerPrefsManager_.HasKey(Key)) return {};
    try {
        return FromJson<LocationVo>(Json::Parse(playerPrefsManager_.GetValue<std::string>(Key)), Key, false);
    } catch (const DataError&) {
        return {};
    }
}

void GeoLocationService::RetrieveLocation(std::function<void(const LocationVo&)> callback,
                                          std::function<void()> error) {
    auto remembered = Remembered();
    // With 24 hours the limit is 86400 seconds, and an age of exactly 86400 still counts as fresh.
    // So does a time in the future, since its age is negative.
    if (remembered &&
        hoursUpdateInterval_ * 3600 >= dateTimeService_.UtcNow().ToUnixTimeSeconds() - remembered->TimestampSec) {
        if (callback) callback(*remembered);
        return;
    }
    locationWebRequester_.Get(addresses_.geoIp + "/json.gp",
                              [this, callback, error](const WebResponse<LocationVo>& response) {
                                  if (!response.IsSuccess()) {
                                      Log::Error("[GeoLocationService] Retrieve location: {0}", response.Error);
                                      if (error) error();
                                      return;
                                  }
                                  LocationVo location = response.Value;
                                  // The stamp must be set before saving, because the next call
                                  // measures the age from it.
                                  location.TimestampSec = dateTimeService_.UtcNow().ToUnixTimeSeconds();
                                  playerPrefsManager_.SetValue(Key, ToJson(location).Dump());
                                  playerPrefsManager_.Save();
                                  if (callback) callback(location);
                              });
}
