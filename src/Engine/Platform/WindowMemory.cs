using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Keeps the window's size, and whether it is maximised, for the next run.</summary>
internal sealed unsafe class WindowMemory(Preferences preferences)
{
    private const string WidthKey = "window_width";
    private const string HeightKey = "window_height";
    private const string MaximisedKey = "window_maximised";

    /// <summary>In mouse coordinates, without maximising. Null at the first run.</summary>
    public Vector2? Size =>
        preferences.Get(WidthKey, 0) is > 0 and var width && preferences.Get(HeightKey, 0) is > 0 and var height ? new Vector2(width, height) : null;

    public bool IsMaximised => preferences.Get(MaximisedKey, 0) != 0;

    public void Save(SDL_Window* window)
    {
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
