using System.Text;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Converts the system's key codes to the app's keys, by what is printed on the keys.</summary>
internal static class WindowKeys
{
    private const SDL_Keymod CommandModifiers = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;

    /// <summary>The character that the key types without an input method; null if it types none.</summary>
    public static string? TextOf(in SDL_KeyboardEvent press)
    {
        if ((press.mod & CommandModifiers) != 0)
            return null;
        var code = (int)SDL_GetKeyFromScancode(press.scancode, press.mod, false);
        return Rune.IsValid(code) && !Rune.IsControl(new Rune(code)) ? new Rune(code).ToString() : null;
    }

    /// <summary>F11, or Alt with Return.</summary>
    public static bool MeansFullScreen(in SDL_KeyboardEvent press) =>
        press.key == SDL_Keycode.SDLK_F11 || (press.key == SDL_Keycode.SDLK_RETURN && (press.mod & SDL_Keymod.SDL_KMOD_ALT) != 0);

    /// <summary>
    /// For <see cref="Input.IsHeld"/>: letters by their place, which may type something else, and all other keys by what is printed on them. Null for a
    /// letter where an English keyboard has none.
    /// </summary>
    public static Key? PlaceOf(in SDL_KeyboardEvent press) =>
        press.scancode is >= SDL_Scancode.SDL_SCANCODE_A and <= SDL_Scancode.SDL_SCANCODE_Z
            ? Key.A + (int)(press.scancode - SDL_Scancode.SDL_SCANCODE_A)
        : KeyOf(press.key) is > Key.Z and var key ? key
        : null;

    public static Key? KeyOf(SDL_Keycode code) =>
        code switch
        {
            >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z => Key.A + (int)(code - SDL_Keycode.SDLK_A),
            >= SDL_Keycode.SDLK_0 and <= SDL_Keycode.SDLK_9 => Key.Digit0 + (int)(code - SDL_Keycode.SDLK_0),
            >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(code - SDL_Keycode.SDLK_F1),
            SDL_Keycode.SDLK_LEFT => Key.Left,
            SDL_Keycode.SDLK_RIGHT => Key.Right,
            SDL_Keycode.SDLK_UP => Key.Up,
            SDL_Keycode.SDLK_DOWN => Key.Down,
            SDL_Keycode.SDLK_HOME => Key.Home,
            SDL_Keycode.SDLK_END => Key.End,
            SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
            SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
            SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
            SDL_Keycode.SDLK_ESCAPE => Key.Escape,
            SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
            SDL_Keycode.SDLK_DELETE => Key.Delete,
            SDL_Keycode.SDLK_INSERT => Key.Insert,
            SDL_Keycode.SDLK_TAB => Key.Tab,
            SDL_Keycode.SDLK_SPACE => Key.Space,
            SDL_Keycode.SDLK_LSHIFT or SDL_Keycode.SDLK_RSHIFT => Key.Shift,
            SDL_Keycode.SDLK_LCTRL or SDL_Keycode.SDLK_RCTRL => Key.Control,
            SDL_Keycode.SDLK_LALT or SDL_Keycode.SDLK_RALT => Key.Alt,
            SDL_Keycode.SDLK_LGUI or SDL_Keycode.SDLK_RGUI => Key.Command,
            _ => null,
        };
}
