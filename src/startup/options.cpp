/*
 * Turns the command line into `Options`. `Parse` goes through the arguments once, and two small
 * helpers fetch and check the values that follow an option. Wrong input throws
 * `std::invalid_argument` with a text for the user, which `main` prints before it returns 2.
 */
#include "startup/options.h"

#include "engine/data/text.h"

namespace {

/// "x,y,z x,y,z [hour] [rain]"
Look ParseLook(const std::string& text) {
    // Throws, so the code after a call can rely on what was checked.
    auto fail = [&] {
        throw std::invalid_argument(Format("--look is written \"0,2,-9 0,1,0 18.5 rain\", not \"{0}\".", text));
    };
    std::vector<float> numbers;
    Look look;
    for (std::string_view part : Split(text, ' ')) {
        // The word may stand anywhere, even between the points.
        look.rains |= part == "rain";
        if (part == "rain") continue;
        // All numbers land in one flat list: "0,2,-9 0,1,0 18.5 rain" gives seven, the last of
        // them the hour.
        for (std::string_view one : Split(part, ',')) {
            auto number = ParseFloat(one);
            if (!number) fail();
            numbers.push_back(*number);
        }
    }
    // Six numbers are two points without an hour, which then keeps the default of `Look`.
    if (numbers.size() != 6 && numbers.size() != 7) fail();
    look.from = {numbers[0], numbers[1], numbers[2]};
    look.to = {numbers[3], numbers[4], numbers[5]};
    if (numbers.size() == 7) look.hour = numbers[6];
    return look;
}

} // namespace

Options Options::Parse(std::span<const char* const> arguments) {
    Options options;
    // A repeated option replaces its earlier value, except `--look`, which adds one more picture.
    for (size_t i = 0; i < arguments.size(); i++) {
        std::string_view name = arguments[i];
        // Moves `i` on to the value, so the loop does not read it as an option. After the last
        // argument there is nothing to take, and it throws.
        auto value = [&] {
            if (++i >= arguments.size()) throw std::invalid_argument(Format("{0} needs a value.", name));
            return std::string(arguments[i]);
        };
        auto number = [&](std::string_view text) {
            auto parsed = ParseInt(text);
            // The upper limit also keeps the cast to `int` from overflowing.
            if (!parsed || *parsed < 1 || *parsed > 1'000'000'000)
                throw std::invalid_argument(Format("{0} needs a number above 0, not \"{1}\".", name, text));
            return static_cast<int>(*parsed);
        };
        if (name == "--headless") options.headless = true;
        else if (name == "--develop") options.develop = true;
        else if (name == "--gizmos") options.develop = options.gizmos = true;
        else if (name == "--help" || name == "-h") options.help = true;
        else if (name == "--frames") options.frames = number(value());
        else if (name == "--data-dir") options.dataDir = value();
        else if (name == "--screenshot") options.screenshot = value();
        else if (name == "--scene") options.scene = value();
        else if (name == "--look") options.looks.push_back(ParseLook(value()));
        else if (name == "--size") {
            std::string size = value();
            auto parts = Split(size, 'x');
            if (parts.size() != 2) throw std::invalid_argument("--size is written 1280x720.");
            // Both sides pass the same check, so "0x720" is refused.
            options.width = number(parts[0]);
            options.height = number(parts[1]);
            // Without this, the display fits itself to the screen.
            options.hasSize = true;
        } else throw std::invalid_argument(Format("There is no option {0}. See --help.", name));
    }
    // Checked after the loop, so the two options can come in either order. The file name is needed
    // because each look's picture is named after it.
    if (!options.looks.empty() && options.screenshot.empty())
        throw std::invalid_argument("--look needs --screenshot FILE.");
    return options;
}

// The view points to a literal, so it stays valid for the whole run.
std::string_view Options::Help() {
    return "Grimvaller, a survival game aboard a train.\n"
           "\n"
           "  --headless          run without a window, as fast as possible\n"
           "  --frames N          end after N frames\n"
           "  --screenshot FILE   write the last frame as a picture (PNG)\n"
           "  --size 1280x720     size of the window or picture\n"
           "  --scene NAME        start a new match in this location, or the scene \"Demo\"\n"
           "  --look \"FROM TO HOUR rain\"\n"
           "                      write pictures of the scene as FILE-1.png, FILE-2.png, … seen from one point to\n"
           "                      another, each written x,y,z; hour and rain may be left out\n"
           "  --data-dir DIR      keep saves and settings there\n"
           "  --develop           F1 opens a panel for developers: items, coins, vitals, speed;\n"
           "                      and the terminal shows the whole log, not only errors\n"
           "  --gizmos            the same, and show how far noises reach and enemies notice the player\n";
}
