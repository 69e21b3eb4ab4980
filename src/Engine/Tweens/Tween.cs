namespace Engine;

/// <summary>A change over time. It starts in the frame in which it is made and moves after the components' updates.</summary>
public class Tween
{
    private protected Tween() { }

    /// <summary>Calls the step with values from one number to another.</summary>
    public static Tween Value(float from, float to, float seconds, Action<float> step) => throw null!;

    /// <summary>
    /// Leads a value to its target from where it is when the tween begins. Works for float, Vector2, Vector3,
    /// Quaternion and Color.
    /// </summary>
    public static Tween To<T>(Func<T> read, Action<T> write, T target, float seconds)
        where T : struct => throw null!;

    public bool IsPlaying => throw null!;

    // How it runs; each gives the tween back

    public Tween With(Ease ease) => throw null!;

    public Tween With(Curve ease) => throw null!;

    public Tween Delay(float seconds) => throw null!;

    /// <summary>Repeats; -1 is for ever. Back and forth runs every second time in reverse.</summary>
    public Tween Repeat(int times, bool backAndForth = false) => throw null!;

    public Tween Follow(Clock clock) => throw null!;

    /// <summary>Ends the tween without completion when the object is destroyed.</summary>
    public Tween BoundTo(EngineObject owner) => throw null!;

    /// <summary>Adds an action for the moment it completes.</summary>
    public Tween Then(Action action) => throw null!;

    // How it ends

    /// <summary>Stops where it is; nothing of <see cref="Then"/> runs.</summary>
    public void Kill() => throw null!;

    /// <summary>Jumps to its end and completes.</summary>
    public void Complete() => throw null!;

    /// <summary>Ends when the tween completes or is killed; cancelling kills it.</summary>
    public Task Finished(CancellationToken cancel = default) => throw null!;
}
