using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>
/// When the mouse was really pressed. Under X11 a window manager holds back the click that focuses a window and passes it on later, so SDL
/// reports two. SDL's times don't help: they say when an event was read, so slow frames put real clicks together, or make a double click two.
/// Nor does SDL report the wheel of a remote desktop over a window that isn't active.
/// </summary>
internal sealed class MousePresses
{
    private const int GenericEvent = 35;
    private const int ButtonPress = 4;
    private const int RawButtonPress = 15;

    /// <summary>A wheel's notches are presses of these buttons: up, down, left, right.</summary>
    private static readonly Vector2[] WheelButtons = [new(0, 1), new(0, -1), new(-1, 0), new(1, 0)];
    private const int FirstWheelButton = 4;

    /// <summary>Marks presses that stand for a finer movement, which SDL reports by itself.</summary>
    private const int IsEmulated = 0x10000;

    private readonly Queue<(ulong ReadAt, ulong PressedAt)> _times = [];
    private bool _areReported;

    /// <summary>When the press that was taken last happened, in the system's milliseconds. Null where the system doesn't report it.</summary>
    public ulong? PressedAt { get; private set; }

    /// <summary>Receives the events of X11 from now on. Other systems have none.</summary>
    public static unsafe MousePresses Listen()
    {
        var presses = new MousePresses();
        SDL_SetX11EventHook(&OnX11Event, GCHandle.ToIntPtr(GCHandle.Alloc(presses)));
        return presses;
    }

    /// <param name="readAt">In SDL's nanoseconds.</param>
    /// <param name="pressedAt">In the system's milliseconds.</param>
    public void Add(ulong readAt, ulong pressedAt)
    {
        _areReported = true;
        _times.Enqueue((readAt, pressedAt));
    }

    /// <summary>Whether there was a press since the last call, up to this time. Always true on systems that don't report them.</summary>
    public bool TakeUntil(ulong time)
    {
        var wasPressed = !_areReported;
        while (_times.TryPeek(out var press) && press.ReadAt <= time)
        {
            _times.Dequeue();
            PressedAt = press.PressedAt;
            wasPressed = true;
        }
        return wasPressed;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe SDLBool OnX11Event(nint listener, nint next)
    {
        var x11Event = *(XEvent*)next;
        if (x11Event.Type != GenericEvent || x11Event.Details == null)
            return true;
        if (x11Event.EventType == RawButtonPress)
            ((MousePresses)GCHandle.FromIntPtr(listener).Target!).Add(SDL_GetTicksNS(), x11Event.Details->Time);
        else if (x11Event.EventType == ButtonPress && SDL_GetKeyboardFocus() == null)
            ReportWheel(*(XDeviceEvent*)x11Event.Details);
        return true;
    }

    private static unsafe void ReportWheel(in XDeviceEvent press)
    {
        var button = press.Button - FirstWheelButton;
        // Each press comes twice: from the device itself, and from the pointer that all devices share.
        if (button < 0 || button >= WheelButtons.Length || press.Device == press.Source || (press.Flags & IsEmulated) != 0)
            return;
        var turn = new SDL_Event
        {
            wheel = new SDL_MouseWheelEvent
            {
                type = SDL_EventType.SDL_EVENT_MOUSE_WHEEL,
                x = WheelButtons[button].X,
                y = WheelButtons[button].Y,
                mouse_x = (float)press.X,
                mouse_y = (float)press.Y,
            },
        };
        SDL_PushEvent(&turn);
    }

    /// <summary>The beginning of an event that an extension of X11 has defined.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly unsafe struct XEvent
    {
        public readonly int Type;
        public readonly nuint Serial;
        public readonly int IsSent;
        public readonly nint Display;
        public readonly int Extension;
        public readonly int EventType;
        public readonly uint Cookie;
        public readonly XRawEvent* Details;
    }

    /// <summary>The beginning of what the extension tells about it.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly struct XRawEvent
    {
        public readonly int Type;
        public readonly nuint Serial;
        public readonly int IsSent;
        public readonly nint Display;
        public readonly int Extension;
        public readonly int EventType;
        public readonly nuint Time;
    }

    /// <summary>What the extension tells about a press over the window.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly struct XDeviceEvent
    {
        public readonly XRawEvent Start;
        public readonly int Device;
        public readonly int Source;
        public readonly int Button;
        public readonly nuint Root;
        public readonly nuint Window;
        public readonly nuint Child;
        public readonly double RootX;
        public readonly double RootY;
        public readonly double X;
        public readonly double Y;
        public readonly int Flags;
    }
}
