// Reads design tables from a spreadsheet's web application. Designers use it to fill the tables; the game does not need
// it.
#pragma once

#include "engine/data/fields.h"
#include "engine/net/http.h"
#include "engine/streams/pending.h"

struct SpreadsheetSettings {
    std::string Url;         // of the web application; https
    std::string Spreadsheet; // its id
    std::string Password;    // never a built-in one
    float Timeout = 20;      // seconds
    FIELDS(SpreadsheetSettings, Url, Spreadsheet, Password, Timeout)
};

/// A list of rows that is read or written as one JSON object.
template <class T>
struct JsonItems {
    std::vector<T> List;
    FIELDS(JsonItems, List)
};

class SpreadsheetConnection {
public:
    SpreadsheetConnection(IHttp& http, SpreadsheetSettings settings) : http_(http), settings_(std::move(settings)) {}

    /// Sends the fields in their order. `callback` gets the text of the answer. A failure is logged, and `callback` is
    /// not called.
    void Create(std::vector<std::pair<std::string, std::string>> form,
                std::function<void(const std::string&)> callback);

private:
    IHttp& http_;
    SpreadsheetSettings settings_;
    Pending pending_;
};

class Spreadsheet {
public:
    explicit Spreadsheet(SpreadsheetConnection& connection) : connection_(connection) {}
    void GetTable(const std::string& name, std::function<void(const std::string&)> onComplete) {
        connection_.Create({{"action", "GetTableMapped"}, {"type", name}}, std::move(onComplete));
    }

private:
    SpreadsheetConnection& connection_;
};
