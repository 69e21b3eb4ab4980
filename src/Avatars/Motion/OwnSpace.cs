namespace Tesmira.Avatars;

/// <summary>How far an avatar can reach before it touches the one beside it, in metres along the stage's X axis and against it.</summary>
public readonly record struct OwnSpace(float ToRight, float ToLeft)
{
    /// <summary>Who stands this far in front or behind, in metres, is out of reach.</summary>
    private const float RowDepth = 0.3f;

    /// <summary>Nobody stands there.</summary>
    public static readonly OwnSpace Free = new(float.PositiveInfinity, float.PositiveInfinity);

    /// <summary>Neighbours share the space between them.</summary>
    public static OwnSpace Among(IEnumerable<Vector3> others, Vector3 position)
    {
        var space = Free;
        foreach (var way in others.Select(other => other - position).Where(static way => MathF.Abs(way.Z) < RowDepth))
            space =
                way.X > 0
                    ? space with
                    {
                        ToRight = MathF.Min(space.ToRight, way.X / 2),
                    }
                    : space with
                    {
                        ToLeft = MathF.Min(space.ToLeft, -way.X / 2),
                    };
        return space;
    }
}
