namespace Tesmira.Worlds;

/// <summary>
/// On a quad or a canvas that one comes to read or to watch, such as a board's page. In first person, whoever stands before it sees it whole.
/// </summary>
public sealed class ViewTarget : Component
{
    /// <summary>Whoever is further away than so many times its size has come for something else.</summary>
    private const float Reach = 1.6f;

    /// <summary>Beside its edge, in metres.</summary>
    private const float Aside = 1;

    /// <summary>The cosine of 60 degrees.</summary>
    private const float MinAhead = 0.5f;

    /// <summary>In metres.</summary>
    public Vector2 Size => (Owner.HasRect ? Owner.Rect.Area.Size : Vector2.One) * new Vector2(Owner.Scale.X, Owner.Scale.Y);

    public bool IsBefore(Vector3 viewer)
    {
        var way = Owner.Position - viewer;
        var distance = Vector3.Dot(way, Owner.Forward);
        return distance > 0 && distance < Reach * Math.Max(Size.X, Size.Y) && MathF.Abs(Vector3.Dot(way, Owner.Right)) < Size.X / 2 + Aside;
    }

    public bool IsAheadOf(SceneObject viewer) => Vector3.Dot(Vector3.Normalize(Owner.Position - viewer.Position), viewer.Forward) > MinAhead;
}
