namespace Tesmira.Avatars;

/// <summary>How far an avatar can reach before it touches the one beside it, in metres along the stage's X axis and against it.</summary>
public readonly record struct OwnSpace(float ToRight, float ToLeft)
{
    /// <summary>Who stands this far in front or behind, in metres, is out of reach.</summary>
    private const float RowDepth = 0.3f;

    /// <summary>Beside others, the picture of a narrow window ends soon after this.</summary>
    private const float ReachInPicture = 0.26f;

    /// <summary>Nobody stands there.</summary>
    public static readonly OwnSpace Free = new(float.PositiveInfinity, float.PositiveInfinity);

    /// <summary>Neighbours share the space between them.</summary>
    public static OwnSpace Among(IReadOnlyCollection<Vector3> others, Vector3 position)
    {
        if (others.Count == 0)
            return Free;
        var space = new OwnSpace(ReachInPicture, ReachInPicture);
        foreach (var way in others.Select(other => other - position).Where(static way => MathF.Abs(way.Z) < RowDepth))
        {
            var half = MathF.Abs(way.X) / 2;
            if (way.X > 0)
                space = space with { ToRight = MathF.Min(space.ToRight, half) };
            else
                space = space with { ToLeft = MathF.Min(space.ToLeft, half) };
        }
        return space;
    }
}
