using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Keeps the window's size, and whether it is maximised, for the next run.</summary>
internal sealed unsafe class WindowMemory(Preferences preferences)
{
    private const string WidthKey = "window_width";
    private const string HeightKey = "window_height";
    private const string MaximisedKey = "window_maximised";

    /// <summary>The system may report the size of a maximised window before it reports that it is maximised.</summary>
    private const long SettleMilliseconds = 500;

    /// <summary>By <see cref="Environment.TickCount64"/>. Null when everything is saved.</summary>
    private long? _changedAt;

    /// <summary>In mouse coordinates, without maximising. Null at the first run.</summary>
    public Vector2? Size =>
        preferences.Get(WidthKey, 0) is > 0 and var width && preferences.Get(HeightKey, 0) is > 0 and var height ? new Vector2(width, height) : null;

    public bool IsMaximised => preferences.Get(MaximisedKey, 0) != 0;

    public void NoteChange() => _changedAt = Environment.TickCount64;

    /// <summary>Saves a change once nothing more has changed for a moment.</summary>
    public void SaveWhenSettled(SDL_Window* window)
    {
        if (Environment.TickCount64 - _changedAt >= SettleMilliseconds)
            Save(window);
    }

    /// <summary>Saves a change at once, when the window closes.</summary>
    public void Save(SDL_Window* window)
    {
        if (_changedAt is null)
            return;
        _changedAt = null;
        var flags = SDL_GetWindowFlags(window);
        if ((flags & (SDL_WindowFlags.SDL_WINDOW_FULLSCREEN | SDL_WindowFlags.SDL_WINDOW_MINIMIZED)) != 0)
            return;
        var isMaximised = (flags & SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) != 0;
        preferences.Set(MaximisedKey, isMaximised ? 1 : 0);
        if (isMaximised)
            return;
        int width;
        int height;
        SDL_GetWindowSize(window, &width, &height);
        preferences.Set(WidthKey, width);
        preferences.Set(HeightKey, height);
    }
}
