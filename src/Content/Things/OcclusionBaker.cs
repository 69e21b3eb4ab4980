namespace Tesmira.Content;

/// <summary>
/// Writes ambient occlusion by the other pieces into the vertices, and for water how near the shore is. Triangles that are buried in
/// another piece of the same part are dropped.
/// </summary>
internal sealed class OcclusionBaker(ModelDraft model)
{
    /// <summary>Metres from the shore at which water is deep. The water shader uses the same number.</summary>
    private const float Shallows = 2;

    /// <summary>The longest edge in shallow water, in metres.</summary>
    private const float ShoreDetail = .5f;

    /// <summary>How far the shade between two vertices may be off.</summary>
    private const float Tolerance = .13f;

    /// <summary>The distances at which free space is probed, as fractions of the reach, and how much each counts.</summary>
    private static readonly (float Out, float Weight)[] Probes = [(.15f, .35f), (.45f, .4f), (1, .45f)];

    private readonly Piece[] _opaque = [.. model.Shapes.AllPieces.Where(piece => piece.Material.IsOpaque)];

    public void Bake()
    {
        foreach (var group in model.Shapes.AllGroups)
        {
            var own = group.Pieces.ToHashSet();
            List<Piece> baked = [.. group.Pieces.AsParallel().AsOrdered().Select(piece => piece.With(Bake(piece, own)))];
            group.Pieces.Clear();
            group.Pieces.AddRange(baked);
        }
    }

    private Mesh Bake(Piece piece, HashSet<Piece> samePart)
    {
        var isWater = piece.Material.Finish == SurfaceFinish.Water;
        var reach = isWater ? Shallows : model.OcclusionReach;
        Piece[] near = [.. _opaque.Where(other => other != piece && other.Bounds.Intersects(piece.Bounds.Expanded(isWater ? 0 : 2 * reach)))];
        Piece[] covers = [.. near.Where(other => samePart.Contains(other) && other.Bounds.Intersects(piece.Bounds))];
        var shortest = isWater ? .22f : reach * .45f;
        return piece.Mesh.Copy().Without(IsBuried).Each(Shaded).Refine(Middle).Without(IsBuried);

        Vertex Shaded(Vertex vertex) =>
            vertex with
            {
                Shadow = isWater ? 1 - Clamp01(DistanceToNearest(vertex.Position, near, reach) / reach) : Occlusion(vertex, piece, near),
            };

        Vertex? Middle(Vertex a, Vertex b)
        {
            var length = Vector3.Distance(a.Position, b.Position);
            if (length < shortest)
                return null;
            var middle = Shaded(Vertex.Lerp(a, b, .5f));
            var isOff = MathF.Abs(middle.Shadow - (a.Shadow + b.Shadow) / 2) > (isWater ? .01f : Tolerance);
            // The shore winds, so both ends and the middle of an edge may be equally far from it by chance.
            var isShallow = isWater && middle.Shadow > 0 && length > ShoreDetail;
            // Something small may stand on a large face, between all points that were looked at.
            return
                isOff
                || isShallow
                || (length > 4 * reach && DistanceToNearest(middle.Position + middle.Normal * reach / 2, near, length) < length / 2)
                ? middle
                : null;
        }

        bool IsBuried(Vector3 a, Vector3 b, Vector3 c)
        {
            foreach (var cover in covers)
                if (In(cover, a) && In(cover, b) && In(cover, c) && In(cover, (a + b + c) / 3))
                    return true;
            return false;
        }

        bool In(Piece cover, Vector3 point) => cover.Bounds.DistanceTo(point) == 0 && cover.Solid(point) < -1.5f * model.Error;
    }

    private float Occlusion(Vertex vertex, Piece own, Piece[] near)
    {
        // Light comes from above, so what hangs over a place counts more than what lies beside it.
        var direction = Vector3.Normalize(vertex.Normal + new Vector3(0, .3f, 0));
        var cosine = Vector3.Dot(direction, vertex.Normal);
        var shade = 0f;
        foreach (var (fraction, weight) in Probes)
        {
            var point = vertex.Position + direction * (fraction * model.OcclusionReach);
            var open = fraction * model.OcclusionReach * cosine;
            // A solid only estimates its distance, so the distance to the piece itself is raised by half: only its clear hollows are shaded.
            var room = MathF.Min(DistanceToNearest(point, near, open), 1.5f * (own.Solid(point) + model.Error));
            shade += weight * Clamp01(1 - (model.Stands ? MathF.Min(room, point.Y) : room) / open);
        }
        return Clamp01(shade);
    }

    /// <summary>The distance to the nearest piece, up to a limit.</summary>
    private static float DistanceToNearest(Vector3 point, Piece[] pieces, float limit)
    {
        foreach (var piece in pieces)
            if (piece.Bounds.DistanceTo(point) is var least && least < limit)
                limit = MathF.Min(limit, least > 0 ? MathF.Max(least, piece.Solid(point)) : piece.Solid(point));
        return limit;
    }
}
