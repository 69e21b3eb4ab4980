namespace Engine;

/// <summary>Acts like a user: taps, drags and types. The input takes the same path as the window's events.</summary>
public sealed partial class TestApp
{
    /// <summary>Taps the middle of the active element of this name; fails when something else would take the tap.</summary>
    public void Tap(string elementName)
    {
        _host.Ui.LayoutNow();
        Tap(VisibleElements.MiddleOf(VisibleElements.Find(elementName, touchable: true)));
    }

    public void Tap(Vector2 screenPoint)
    {
        _host.Input.PointerDown(Input.Mouse, screenPoint);
        Frames();
        _host.Input.PointerUp(Input.Mouse, screenPoint);
        Frames();
    }

    public void Drag(Vector2 from, Vector2 to, float seconds = 0.2f)
    {
        _host.Input.PointerDown(Input.Mouse, from);
        Frames();
        var steps = Math.Max(1, (int)MathF.Round(seconds / FrameSeconds));
        for (var step = 1; step <= steps; step++)
        {
            _host.Input.PointerMove(Input.Mouse, Vector2.Lerp(from, to, (float)step / steps));
            Frames();
        }
        _host.Input.PointerUp(Input.Mouse, to);
        Frames();
    }

    public void Press(Key key, float holdSeconds = 0)
    {
        _host.Input.KeyDown(key);
        Frames();
        Seconds(holdSeconds);
        _host.Input.KeyUp(key);
        Frames();
    }

    /// <summary>Presses a key on a busy machine, where a single frame lasts as long as the press.</summary>
    public void PressInSlowFrame(Key key, float seconds)
    {
        _host.Input.KeyDown(key);
        Frames();
        _host.Step(seconds);
        _host.Input.KeyUp(key);
        Frames();
    }

    public void Type(string text)
    {
        _host.Input.Type(text);
        Frames();
    }

    /// <summary>Sends a word that an input method has not finished.</summary>
    public void Compose(string text)
    {
        _host.Input.Compose(text);
        Frames();
    }
}
