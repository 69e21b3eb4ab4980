namespace Engine;

/// <summary>An app without a display, for tests that step the clock and act like a user.</summary>
public sealed class TestApp : IDisposable
{
    /// <summary>Starts an empty scene. Use it with <c>using</c> at the top of the test.</summary>
    public static TestApp Start(AppOptions? options = null) => throw null!;

    /// <summary>Runs frames of a sixtieth of a second.</summary>
    public void Frames(int count = 1) => throw null!;

    /// <summary>Runs as many frames as this time needs.</summary>
    public void Seconds(float seconds) => throw null!;

    /// <summary>Runs frames until the task ends and gives its result; fails after the given time.</summary>
    public T Finish<T>(Task<T> task, float withinSeconds = 10) => throw null!;

    /// <inheritdoc cref="Finish{T}"/>
    public void Finish(Task task, float withinSeconds = 10) => throw null!;

    /// <summary>Taps the middle of the active element of this name; fails when something else would take the tap.</summary>
    public void Tap(string elementName) => throw null!;

    public void Tap(Vector2 screenPoint) => throw null!;

    public void Drag(Vector2 from, Vector2 to, float seconds = 0.2f) => throw null!;

    public void Press(Key key, float holdSeconds = 0) => throw null!;

    public void Type(string text) => throw null!;

    /// <summary>The picture of the last frame.</summary>
    public ImageTexture Picture() => throw null!;

    /// <summary>Ends the app; throws the first error that nobody expected.</summary>
    public void Dispose() => throw null!;
}
