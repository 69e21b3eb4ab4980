namespace Tesmira.Features;

/// <summary>The part of the avatar that the camera should show, in world coordinates.</summary>
public readonly record struct StageSubject(Vector2 Center, Vector2 Size)
{
    /// <summary>Whether others stand beside the avatar, whom a panel must not hide from a user who has zoomed in.</summary>
    public bool IsGroup { get; init; }

    /// <summary>The part of the avatar between two heights, with its middle at X.</summary>
    public static StageSubject Between(float x, float bottom, float top, float width) => new(new(x, (bottom + top) / 2), new(width, top - bottom));
}
