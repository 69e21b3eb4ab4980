using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Typing and clipboard of the operating system.</summary>
internal sealed unsafe class WindowKeyboard(SDL_Window* window, Func<Letterbox> letterbox) : IKeyboard
{
    private readonly SDL_Window* _window = window;

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public void StartText(Rect caret)
    {
        // The input method opens its list of candidates below this area, which is counted from the upper left.
        var upperLeft = letterbox().ToWindow(new(caret.X, caret.Max.Y));
        var lowerRight = letterbox().ToWindow(new(caret.Max.X, caret.Y));
        var size = lowerRight - upperLeft;
        var area = new SDL_Rect
        {
            x = (int)upperLeft.X,
            y = (int)upperLeft.Y,
            w = Math.Max(1, (int)size.X),
            h = Math.Max(1, (int)size.Y),
        };
        SDL_SetTextInputArea(_window, &area, 0);
        if (!SDL_TextInputActive(_window))
            SDL_StartTextInput(_window);
    }

    public void EndText() => SDL_StopTextInput(_window);
}
