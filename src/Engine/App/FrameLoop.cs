using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Runs frames by the wall clock until the app quits.</summary>
internal sealed class FrameLoop(AppHost host)
{
    /// <summary>In seconds. After a longer frame, the clocks advance only by this much.</summary>
    private const double MaxFrameSeconds = 1 / 3.0;
    private const double SuspendedPollSeconds = 0.05;

    /// <summary>Frames per second while the app is paused, when nobody sees them.</summary>
    private const double PausedFrameRate = 30;

    private readonly Window _window = host.Window;
    private long _frameStart = Stopwatch.GetTimestamp();

    /// <summary>The window's size when it last showed a frame; null before the first.</summary>
    private Vector2? _lastShownSize;

    /// <summary>Nothing can be shown without the first scene, so its failure ends the app; any later error does not.</summary>
    public void Run()
    {
        using var termination = PosixSignalRegistration.Create(PosixSignal.SIGTERM, QuitOnSignal);
        using var interruption = PosixSignalRegistration.Create(PosixSignal.SIGINT, QuitOnSignal);
        host.Time.FollowWallClock();
        var firstScene = host.Options.FirstScene is { } path ? host.Scene.LoadAsync(path) : Task.CompletedTask;
        while (!host.Lifecycle.QuitRequested && !firstScene.IsFaulted)
        {
            RunFrame();
            SleepWhileSuspended();
        }
        if (firstScene.IsFaulted)
            firstScene.GetAwaiter().GetResult();
    }

    /// <summary>The system or the terminal asks the program to end; asked twice, it ends at once.</summary>
    private void QuitOnSignal(PosixSignalContext signal)
    {
        signal.Cancel = !host.Lifecycle.QuitRequested;
        host.Lifecycle.Quit();
    }

    private void RunFrame()
    {
        var start = Stopwatch.GetTimestamp();
        var length = Stopwatch.GetElapsedTime(_frameStart, start).TotalSeconds;
        _frameStart = start;
        // Events come first, because they report a new size of the window, for which this frame is drawn.
        host.TakeWindowEvents();
        host.Screen.DisplayScale = _window.DisplayScale;
        host.Screen.Follow(_window.PixelSize);
        // After a resize, first scales the last frame to the new size. Otherwise it would be cut off, or leave a bare strip, during a slow frame.
        if (_lastShownSize is { } size && size != _window.PixelSize)
            Show();
        host.Step((float)Math.Min(length, MaxFrameSeconds));
        var work = Stopwatch.GetElapsedTime(start).TotalSeconds;
        _window.KeepAwake = host.Screen.KeepAwake;
        _window.Pointer = host.Ui.Pointers.FindMouseShape();
        host.Ui.Pointers.HighlightUnderMouse(_window.HasMouse);
        Show();
        WaitForNextFrame();
        var total = Stopwatch.GetElapsedTime(start).TotalSeconds;
        host.Time.LastCost = new FrameCost(total, work, total - work, _window.Gpu.Timer.Seconds);
    }

    private void Show()
    {
        if (host.Options.Offscreen || host.Lifecycle.Paused.CurrentValue)
            return;
        _window.Show(host.Graphics.Picture, host.Graphics.Surround.Picture, host.Screen.Side == null ? null : host.Screen.Side.Target);
        _lastShownSize = _window.PixelSize;
    }

    /// <summary>
    /// Waits until the next frame is due. Without a target frame rate, vsync sets the pace; the limit slightly above the
    /// display's rate is for systems where vsync doesn't work.
    /// </summary>
    private void WaitForNextFrame()
    {
        var rate =
            host.Lifecycle.Paused.CurrentValue ? PausedFrameRate
            : host.Screen.TargetFrameRate > 0 ? host.Screen.TargetFrameRate
            : _window.RefreshRate * 1.1;
        Window.Sleep(1 / rate - Stopwatch.GetElapsedTime(_frameStart).TotalSeconds);
    }

    private void SleepWhileSuspended()
    {
        if (!host.Lifecycle.Suspended.CurrentValue)
            return;
        while (host.Lifecycle.Suspended.CurrentValue && !host.Lifecycle.QuitRequested)
        {
            Window.Sleep(SuspendedPollSeconds);
            host.TakeWindowEvents();
        }
        _frameStart = Stopwatch.GetTimestamp();
    }
}
