// Where in the world the player is, according to their network address.
#pragma once

#include "engine/files/player_prefs.h"
#include "engine/interface.h"
#include "engine/net/web_addresses.h"
#include "engine/net/web_requester.h"
#include "engine/time/date_time.h"

// One type serves for both the server's answer and the saved copy, so renaming a field in `FIELDS`
// affects the reading of both.
struct LocationVo {
    std::string Ip;
    int Status = 0;
    std::string City, Region, RegionCode, RegionName, AreaCode, DmaCode, CountryCode, CountryName;
    int InEu = 0;
    std::string ContinentCode, ContinentName, Latitude, Longitude, LocationAccuracyRadius, Timezone;
    // Set from the local clock when the answer arrives, and compared with the same clock on later
    // calls.
    int64_t TimestampSec = 0; // when the location was requested

    bool operator==(const LocationVo&) const = default;
    // The names on the right are the JSON keys. Changing `ts` would make the age of locations that
    // are already saved unreadable.
    FIELDS(LocationVo, (Ip, Named("geoplugin_request")), (Status, Named("geoplugin_status")),
           (City, Named("geoplugin_city")), (Region, Named("geoplugin_region")),
           (RegionCode, Named("geoplugin_regionCode")), (RegionName, Named("geoplugin_regionName")),
           (AreaCode, Named("geoplugin_areaCode")), (DmaCode, Named("geoplugin_dmaCode")),
           (CountryCode, Named("geoplugin_countryCode")), (CountryName, Named("geoplugin_countryName")),
           (InEu, Named("geoplugin_inEU")), (ContinentCode, Named("geoplugin_continentCode")),
           (ContinentName, Named("geoplugin_continentName")), (Latitude, Named("geoplugin_latitude")),
           (Longitude, Named("geoplugin_longitude")),
           (LocationAccuracyRadius, Named("geoplugin_locationAccuracyRadius")), (Timezone, Named("geoplugin_timezone")),
           (TimestampSec, Named("ts")))
};

// With a fresh saved location, `callback` runs before `RetrieveLocation` returns, so callers must
// be ready for it at once. Otherwise one of the two functions follows when the web request ends.
struct IGeoLocationService : Interface {
    /// Either function may be empty.
    virtual void RetrieveLocation(std::function<void(const LocationVo&)> callback, std::function<void()> error) = 0;
};

/// Saves the location, and requests it again when it is too old.
class GeoLocationService final : public Implements<IGeoLocationService> {
public:
    struct Settings {
        // The greatest age at which a saved location is used without a request. At 0, it serves
        // only within the second in which it was stamped.
        int64_t HoursUpdateInterval = 24;
    };
    GeoLocationService(IPlayerPrefsManager& playerPrefsManager, IWebRequester<LocationVo>& locationWebRequester,
                       IDateTimeService& dateTimeService, WebAddresses& addresses, Settings settings)
        : playerPrefsManager_(playerPrefsManager), locationWebRequester_(locationWebRequester),
          dateTimeService_(dateTimeService), addresses_(addresses), hoursUpdateInterval_(settings.HoursUpdateInterval) {
    }

    // The web callback keeps a pointer to this service, so the service must still exist when the
    // answer arrives.
    void RetrieveLocation(std::function<void(const LocationVo&)> callback, std::function<void()> error) override;

private:
    /// Returns the saved location; none if it is missing or damaged.
    std::optional<LocationVo> Remembered() const;

    // The service owns none of these four objects. They must outlive it.
    IPlayerPrefsManager& playerPrefsManager_;
    IWebRequester<LocationVo>& locationWebRequester_;
    IDateTimeService& dateTimeService_;
    // The address is read for each request, so a change to the referenced object takes effect with
    // the next one.
    const WebAddresses& addresses_;
    int64_t hoursUpdateInterval_;
};
