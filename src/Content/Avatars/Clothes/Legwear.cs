namespace Tesmira.Content;

/// <summary>What shows of the legs: socks are the legs' own triangles, pushed out a little; above them is skin.</summary>
internal static class Legwear
{
    /// <summary>Legs up to a height, with socks of the given colour and height.</summary>
    public static IReadOnlyList<Mesh> Make(BodyPieces body, int color, float sockTop, float top)
    {
        var (sock, skin) = body.Legs.Cut(p => p.Y - sockTop);
        Inflate(sock, p => .0016f + .0012f * SmoothStep(sockTop - .02f, sockTop - .012f, p.Y)).Color(color).Each(ThinOutline);
        return top > sockTop ? [sock, skin.Keep(p => p.Y - top)] : [sock];
    }

    /// <summary>Legs with socks, for wearing below a skirt: with plain shorts up to the waist.</summary>
    public static IReadOnlyList<Mesh> BelowSkirt(BodyPieces body, int sockColor, float sockTop, int shortsColor)
    {
        var legs = Make(body, sockColor, sockTop, 1);
        foreach (var leg in legs)
            leg.Each(vertex =>
                vertex with
                {
                    Shadow = MathF.Max(vertex.Shadow, SmoothStep(.545f, .60f, vertex.Position.Y + .25f * vertex.Position.Z) * .8f),
                }
            );
        var hips = Simplifier.Run(body.Waist.Keep(p => p.Y - .79f), .0020f, _ => .05f, Detail.Importance);
        // Well above the shortest hem, which moves up on a raised leg.
        var (thighs, bare) = legs[^1].Cut(p => .640f - p.Y);
        foreach (var shorts in (Mesh[])[hips, thighs])
            Inflate(shorts, _ => .0015f).Color(shortsColor).Each(vertex => vertex with { Shadow = .5f, Outline = 0 });
        return [.. legs.SkipLast(1), bare, hips, thighs];
    }

    /// <summary>Pushes body triangles out along their normals, to make cloth of them.</summary>
    public static Mesh Inflate(Mesh mesh, Func<Vector3, float> by) =>
        mesh.Each(vertex => vertex with { Position = vertex.Position + vertex.Normal * by(vertex.Position) });

    private static Vertex ThinOutline(Vertex vertex) => vertex with { Outline = .8f };
}
