// JSON as a tree that remembers the order and the lines of its members.
#pragma once

#include <concepts>
#include <cstdint>
#include <filesystem>
#include <stdexcept>
#include <variant>
#include <vector>

/// Broken data; the text names file, line and reason.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Json {
public:
    enum class Type { Null, Bool, Int, Float, Text, List, Object };
    using List = std::vector<Json>;
    using Members = std::vector<std::pair<std::string, Json>>;

    Json();
    Json(std::nullptr_t) : Json() {}
    Json(bool v);
    template <std::integral T>
    Json(T v) : Json(Whole{static_cast<int64_t>(v)}) {}
    Json(double v);
    /// Keeps the short form: 0.1f is written as 0.1, not as 0.10000000149.
    Json(float v);
    Json(const char* v) : Json(std::string(v)) {}
    Json(std::string_view v) : Json(std::string(v)) {}
    Json(std::string v);
    Json(List v);
    Json(const Json&);
    Json(Json&&) noexcept;
    Json& operator=(const Json&);
    Json& operator=(Json&&) noexcept;
    ~Json();
    static Json Object(Members members = {});

    /// Allows comments (// and /* */) and a comma after the last element. Throws `DataError`.
    static Json Parse(std::string_view text, std::string_view file = "json");
    static Json Load(const std::filesystem::path& file);
    /// Without an indent, everything is on one line.
    std::string Dump(int indent = 0) const;

    Json::Type Kind() const { return static_cast<Type>(value_.index()); }
    bool IsNull() const { return Kind() == Type::Null; }
    bool IsNumber() const { return Kind() == Type::Int || Kind() == Type::Float; }
    bool IsText() const { return Kind() == Type::Text; }
    bool IsList() const { return Kind() == Type::List; }
    bool IsObject() const { return Kind() == Type::Object; }

    /// The value, or the fallback if it has another type.
    bool AsBool(bool fallback = false) const;
    int64_t AsInt(int64_t fallback = 0) const;
    double AsDouble(double fallback = 0) const;
    const std::string& AsText() const; // empty if it is not a text

    /// The elements of a list; empty if it is not a list.
    const List& Items() const;
    const Members& Entries() const;
    /// The member of that name, or a null pointer.
    const Json* Find(std::string_view name) const;
    /// The member of that name, or a JSON null.
    const Json& operator[](std::string_view name) const;

    /// Sets or adds a member. If this is not an object, it becomes an empty one first.
    Json& Set(std::string_view name, Json value);
    Json& Add(Json element);

    int Line() const { return line_; }
    bool operator==(const Json& o) const;

private:
    friend class JsonParser;
    struct Whole {
        int64_t value;
    };
    explicit Json(Whole v);
    void Write(std::string& out, int indent, int depth) const;

    std::variant<std::monostate, bool, int64_t, double, std::string, List, Members> value_;
    int line_ = 0;
};
