using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>Tells the app what the operating system reports about fingers, mouse, keys and the window itself.</summary>
internal sealed class WindowEvents(Input input, Lifecycle lifecycle, MousePresses presses)
{
    /// <summary>In mouse coordinates. With SDL's default of 32, clicks on two neighbouring buttons would count as a double click.</summary>
    public const int DoubleClickRadius = 8;

    /// <summary>With the usual half second, quick clicks through one page after another would be ignored as double clicks.</summary>
    public const int DoubleClickMilliseconds = 400;

    /// <summary>Longest time between a click and its echo: some milliseconds, or more if the system suspends the program or window manager.</summary>
    private const ulong EchoNanoseconds = 400_000_000;

    /// <summary>
    /// A click acts one frame after its press, and is seen in the next. What is pressed until then was aimed at what the first click removed,
    /// however long the frames take.
    /// </summary>
    private const int FramesUntilSeen = 3;

    /// <summary>SDL reports double clicks of the mouse, but not double taps. Fingers also hit less exactly than a mouse.</summary>
    private const ulong DoubleTapNanoseconds = 400_000_000;
    private const float DoubleTapDistance = 20;

    /// <summary>The app's finger ids by the system's. The app counts fingers from 1; the mouse is 0.</summary>
    private readonly Dictionary<SDL_FingerID, int> _fingers = [];

    private readonly SceneDrag _sceneDrag = new(input);
    private SDL_MouseButtonEvent? _lastPress;

    /// <summary>Null once the mouse has left the place.</summary>
    private Click? _lastClick;
    private (ulong Time, Vector2 Position)? _lastTap;

    /// <param name="fit">Where the picture lies in the window, in mouse coordinates.</param>
    public void Handle(in SDL_Event next, Letterbox fit)
    {
        switch (next.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP or SDL_EventType.SDL_EVENT_MOUSE_MOTION:
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                HandleMouse(next, fit);
                break;
            case >= SDL_EventType.SDL_EVENT_FINGER_DOWN and <= SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                HandleFinger(next.tfinger, fit);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                HandleKeyDown(next.key);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when WindowKeys.PlaceOf(next.key) is { } place:
                input.KeyUp(place);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                input.Type(next.text.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                input.Compose(next.edit.GetText() ?? "");
                break;
            default:
                HandleWindowChange(next.Type);
                break;
        }
    }

    private void HandleMouse(in SDL_Event next, Letterbox fit)
    {
        // SDL also reports touches as mouse events, but they already come as touches.
        if (next.motion.which == SDL_TOUCH_MOUSEID)
            return;
        switch (next.Type)
        {
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                if (_lastClick is { } last && !IsNear(last, new(next.motion.x, next.motion.y)))
                    _lastClick = null;
                if ((next.motion.state & SDL_MouseButtonFlags.SDL_BUTTON_LMASK) == 0)
                    _sceneDrag.Move(fit.ToPicture(new(next.motion.x, next.motion.y)));
                input.PointerMove(Input.Mouse, fit.ToPicture(new(next.motion.x, next.motion.y)));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                input.Wheel(fit.ToPicture(new(next.wheel.mouse_x, next.wheel.mouse_y)), new(next.wheel.x, next.wheel.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when next.button.Button == SDLButton.SDL_BUTTON_RIGHT:
                _sceneDrag.Press(fit.ToPicture(new(next.button.x, next.button.y)));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when next.button.Button == SDLButton.SDL_BUTTON_RIGHT:
                _sceneDrag.End(fit.ToPicture(new(next.button.x, next.button.y)));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when next.button.Button == SDLButton.SDL_BUTTON_LEFT && !IsEcho(next.button):
                _sceneDrag.End(fit.ToPicture(new(next.button.x, next.button.y)));
                input.PointerDown(Input.Mouse, fit.ToPicture(new(next.button.x, next.button.y)), RepeatOf(next.button));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when next.button.Button == SDLButton.SDL_BUTTON_LEFT:
                input.PointerUp(Input.Mouse, fit.ToPicture(new(next.button.x, next.button.y)));
                break;
        }
    }

    /// <summary>X11 can report a very short click twice. The second would press what the first has just opened.</summary>
    private bool IsEcho(in SDL_MouseButtonEvent press)
    {
        var isEcho =
            !presses.TakeUntil(press.timestamp)
            && _lastPress is { } last
            && press.x == last.x
            && press.y == last.y
            && press.timestamp - last.timestamp < EchoNanoseconds;
        _lastPress = press;
        return isEcho;
    }

    private PressRepeat RepeatOf(in SDL_MouseButtonEvent press)
    {
        var position = new Vector2(press.x, press.y);
        var last = _lastClick;
        _lastClick = new(App.Time.FrameCount, presses.PressedAt, position);
        if (press.clicks > 1)
            return PressRepeat.Double;
        if (last is null || !IsNear(last, position))
            return PressRepeat.None;
        // SDL measures from frame to frame, so slow ones make two clicks of a double click.
        var isDouble = presses.PressedAt - last.PressedAt <= DoubleClickMilliseconds || App.Time.FrameCount - last.Frame <= FramesUntilSeen;
        return isDouble ? PressRepeat.Double : PressRepeat.Impatient;
    }

    private static bool IsNear(Click click, Vector2 position) => Vector2.Distance(position, click.Position) <= DoubleClickRadius;

    private void HandleFinger(in SDL_TouchFingerEvent finger, Letterbox fit)
    {
        var position = fit.ToPicture(new Vector2(finger.x, finger.y) * fit.Window);
        if (finger.type == SDL_EventType.SDL_EVENT_FINGER_DOWN)
        {
            var isSecondTap =
                _fingers.Count == 0
                && _lastTap is { } last
                && finger.timestamp - last.Time < DoubleTapNanoseconds
                && Vector2.Distance(position, last.Position) < DoubleTapDistance;
            _lastTap = (finger.timestamp, position);
            var id = 1;
            while (_fingers.ContainsValue(id))
                id++;
            _fingers[finger.fingerID] = id;
            input.PointerDown(id, position, isSecondTap ? PressRepeat.Double : PressRepeat.None);
            return;
        }
        if (!_fingers.TryGetValue(finger.fingerID, out var fingerId))
            return;
        if (finger.type == SDL_EventType.SDL_EVENT_FINGER_MOTION)
        {
            input.PointerMove(fingerId, position);
            return;
        }
        _fingers.Remove(finger.fingerID);
        if (finger.type == SDL_EventType.SDL_EVENT_FINGER_UP)
            input.PointerUp(fingerId, position);
        else
            input.PointerCancel(fingerId);
    }

    private unsafe void HandleKeyDown(in SDL_KeyboardEvent press)
    {
        if (WindowKeys.MeansFullScreen(press))
        {
            if (!press.repeat)
                ToggleFullScreen(SDL_GetWindowFromID(press.windowID));
            return;
        }
        // SDL reports text only while a field is edited. In a slow frame, the click that begins that may still be waiting before this key. The text
        // comes before the key: a blank that presses a button isn't for the field that the button opens.
        if (!press.repeat && !SDL_TextInputActive(SDL_GetWindowFromID(press.windowID)) && WindowKeys.TextOf(press) is { } text)
            input.Type(text);
        var key = WindowKeys.KeyOf(press.key);
        var place = WindowKeys.PlaceOf(press);
        if (key != null || place != null)
            input.KeyDown(key, place, press.repeat);
    }

    private static unsafe void ToggleFullScreen(SDL_Window* window)
    {
        var isFullScreen = (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
        SDL_SetWindowFullscreen(window, !isFullScreen);
    }

    private void HandleWindowChange(SDL_EventType type)
    {
        switch (type)
        {
            case SDL_EventType.SDL_EVENT_QUIT:
                lifecycle.RequestClose();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                lifecycle.SetFocused(true);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                input.ReleaseKeys();
                lifecycle.SetFocused(false);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN:
                lifecycle.SetPaused(true);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_SHOWN or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                lifecycle.SetPaused(false);
                break;
        }
    }

    /// <param name="Frame">In which it was read.</param>
    /// <param name="PressedAt">In the system's milliseconds, where it reports them.</param>
    /// <param name="Position">In mouse coordinates.</param>
    private sealed record Click(int Frame, ulong? PressedAt, Vector2 Position);
}
