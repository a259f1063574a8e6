#pragma once

/// A window's controller that gets ready when a match starts.
class IUiInitializable {
public:
    virtual ~IUiInitializable() = default;
    /// Not called `Initialize`: most controllers have that too, and it runs earlier, with their container.
    virtual void InitializeUi() = 0;
};
