namespace Tesmira.Features;

/// <summary>The part of the avatar that the camera should show, in world coordinates.</summary>
public readonly record struct StageSubject(Vector2 Center, Vector2 Size)
{
    /// <summary>Whether others stand beside the avatar, whom a panel must not hide from a user who has zoomed in.</summary>
    public bool IsGroup { get; init; }

    /// <summary>How high it reaches where a panel stands beside the avatar and so leaves more room than above it. Null for no higher.</summary>
    public float? TopBesidePanel { get; init; }

    public float Bottom => Center.Y - Size.Y / 2;
    public float Top => Center.Y + Size.Y / 2;

    public StageSubject UpTo(float top) => this with { Center = Center with { Y = (Bottom + top) / 2 }, Size = Size with { Y = top - Bottom } };

    /// <summary>The part of the avatar between two heights, with its middle at X.</summary>
    public static StageSubject Between(float x, float bottom, float top, float width) => new(new(x, (bottom + top) / 2), new(width, top - bottom));
}
