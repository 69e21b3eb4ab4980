namespace Engine;

/// <summary>Questions to the user interface as a whole.</summary>
public sealed class Ui
{
    internal Ui(AppHost host) { }

    /// <summary>Collects everything under the point that takes touches, front to back.</summary>
    public void Hit(Vector2 screenPoint, List<SceneObject> hits) => throw null!;

    /// <summary>Gives the event to the listeners of exactly this object; false when it has none.</summary>
    public bool Send(SceneObject target, PointerEvent pointer) => throw null!;

    /// <summary>The element that receives typed text, or null.</summary>
    public SceneObject? Focus
    {
        get => throw null!;
        set => throw null!;
    }

    /// <summary>Emits the newly focused element.</summary>
    public Observable<SceneObject?> FocusChanged => throw null!;

    /// <summary>Lays out the element and everything below now, so that sizes can be read in the same call.</summary>
    public void LayoutNow(SceneObject element) => throw null!;

    /// <summary>Lays out everything now.</summary>
    public void LayoutNow() => throw null!;

    internal Pointers Pointers { get; } = new();
    internal Layout Layout { get; } = new();
}
