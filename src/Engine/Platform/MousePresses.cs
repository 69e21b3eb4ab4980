using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>
/// The times at which the mouse was really pressed. Under X11 a window manager holds back the click that focuses a window and passes it on
/// later, so SDL reports two. SDL's times don't help: they say when an event was read, and after a slow frame two real clicks are read
/// together.
/// </summary>
internal sealed class MousePresses
{
    private const int GenericEvent = 35;
    private const int RawButtonPress = 15;

    private readonly Queue<ulong> _times = [];
    private bool _areReported;

    /// <summary>Receives the events of X11 from now on. Other systems have none.</summary>
    public static unsafe MousePresses Listen()
    {
        var presses = new MousePresses();
        SDL_SetX11EventHook(&OnX11Event, GCHandle.ToIntPtr(GCHandle.Alloc(presses)));
        return presses;
    }

    public void Add(ulong time)
    {
        _areReported = true;
        _times.Enqueue(time);
    }

    /// <summary>Whether there was a press since the last call, up to this time. Always true on systems that don't report them.</summary>
    public bool TakeUntil(ulong time)
    {
        var wasPressed = !_areReported;
        while (_times.TryPeek(out var pressed) && pressed <= time)
        {
            _times.Dequeue();
            wasPressed = true;
        }
        return wasPressed;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe SDLBool OnX11Event(nint listener, nint next)
    {
        var x11Event = *(XEvent*)next;
        if (x11Event is { Type: GenericEvent, EventType: RawButtonPress })
            ((MousePresses)GCHandle.FromIntPtr(listener).Target!).Add(SDL_GetTicksNS());
        return true;
    }

    /// <summary>The beginning of an event that an extension of X11 has defined.</summary>
    [StructLayout(LayoutKind.Sequential)]
    private readonly struct XEvent
    {
        public readonly int Type;
        public readonly nuint Serial;
        public readonly int IsSent;
        public readonly nint Display;
        public readonly int Extension;
        public readonly int EventType;
    }
}
