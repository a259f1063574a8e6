// Values that change over time. scene_tweens.h has shortcuts for scene objects.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "engine/time/frame_loop.h"
#include "engine/tween/ease.h"

/// A change over time. It starts in the next frame, and goes on until it has ended, is killed, or its target is
/// destroyed. This object is only a handle, which can be kept, copied or dropped. A tween in a sequence is controlled
/// only by the sequence. Callbacks may use the target, because none is called after the target has been destroyed.
class Tween {
public:
    Tween() = default; // no tween; all functions are safe to call

    Tween& Ease(EaseFunction ease);
    Tween& Delay(float seconds);
    static constexpr int Forever = -1;
    /// Plays this many times, each time from the same start. The parts of a sequence start from the current values
    /// instead.
    Tween& Loops(int count);
    /// Like `Loops`, but every second time runs backwards.
    Tween& BackAndForth(int count);
    /// Keeps its speed when the game is slowed or paused.
    Tween& Unscaled();
    /// Not called if the tween is killed.
    Tween& OnComplete(std::function<void()> callback);

    bool IsRunning() const;
    /// Seconds since it started, without the delay; 0 if it is not running.
    float Elapsed() const;
    /// Stops the tween, and leaves the value as it is.
    void Kill();
    /// Jumps to the end at once.
    void Complete();
    /// Kills the tween when the subscription ends, for owners that are not scene objects.
    Subscription Hold() const;

private:
    friend class Tweens;
    friend class Sequence;
    struct Running;
    explicit Tween(std::shared_ptr<Running> running) : running_(std::move(running)) {}
    std::shared_ptr<Running> running_;
};

/// Tweens, pauses and calls, one after another or in parallel. A sequence has the targets of all its parts.
class Sequence : public Tween {
public:
    Sequence& Append(Tween tween);
    Sequence& Append(std::function<void()> call);
    /// Runs in parallel with the part that was appended last.
    Sequence& Join(Tween tween);
    /// Starts this many seconds after the sequence.
    Sequence& Insert(float at, Tween tween);
    Sequence& Insert(float at, std::function<void()> call);
    Sequence& Wait(float seconds);

private:
    friend class Tweens;
    explicit Sequence(std::shared_ptr<Running> running) : Tween(std::move(running)) {}
    Sequence& Put(double at, Tween tween);
    static Tween Call(std::function<void()> call);
};

// Blends two values. `part` is 1 at the end, and may leave the range from 0 to 1 on the way.
template <class T>
T Blend(const T& from, const T& to, float part) {
    return part == 1 ? to : from + (to - from) * part;
}
int Blend(int from, int to, float part);
Color Blend(const Color& from, const Color& to, float part);
Quaternion Blend(const Quaternion& from, const Quaternion& to, float part); // the shorter way around
/// Character by character; tags stay complete.
std::string Blend(const std::string& from, const std::string& to, float part);

class Tweens {
public:
    Tweens(FrameLoop& loop, const Clock& clock);

    // Each tween has a target, the object that it changes. The tween ends when the target is destroyed, and `KillAll`
    // finds the tween by its target.

    /// Starts from the value of `get` when the tween starts, and ends exactly at `to`. `set` is called at every step.
    template <class T, class Get, class Set>
    Tween To(const Object& target, Get get, Set set, T to, float seconds) {
        return Start(target, seconds, [get, set, to]() -> Step {
            return [set, to, from = T(get())](float part) { set(Blend(from, to, part)); };
        });
    }

    /// The general form. `begin` is called when the tween starts, and returns a function that is called at every step
    /// with the part of the way that is done.
    using Step = std::function<void(float part)>;
    Tween Start(const Object& target, float seconds, std::function<Step()> begin);

    ::Sequence Sequence(const Object& target);

    void KillAll(const Object& target);
    void CompleteAll(const Object& target);

private:
    void Run();
    std::vector<std::shared_ptr<Tween::Running>> Of(const Object& target) const;

    const Clock& clock_;
    std::vector<std::shared_ptr<Tween::Running>> running_;
    Subscription subscription_;
};
