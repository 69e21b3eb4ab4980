namespace Engine;

/// <summary>A web page as a texture.</summary>
public sealed class WebPage : Component
{
    [Authored]
    public Vector2 Size { get; set; } = new(375, 667);

    public Texture? Texture => throw null!;
    public string Address => throw null!;

    public void Open(string address) => throw null!;

    public void StopLoading() => throw null!;

    public void ScrollBy(Vector2 pixels) => throw null!;

    /// <summary>Hands a finger on, at a point of the page in pixels from its upper left corner.</summary>
    public void Send(PointerEvent pointer, Vector2 pagePoint) => throw null!;
}
