namespace Tesmira.Content;

/// <summary>Constructive solid geometry: joins and carves pieces with soft seams, and paints them. Each keeps its colour, with a crisp border.</summary>
internal static class Csg
{
    /// <summary>The mesher's own steps are made for cells of this size, so every shape is scaled to fit them.</summary>
    private const float MesherCell = .005f;

    public static Piece Blend(IReadOnlyList<Piece> pieces, float radius, float error)
    {
        var blended = Meshed(Union(pieces, radius), Bounds.Of(pieces).Expanded(radius / 2), pieces[0].Material, error);
        foreach (var same in pieces.GroupBy(piece => piece.Material).Skip(1))
        {
            var own = Union([.. same], 0);
            var others = Union([.. pieces.Except(same)], 0);
            blended = Paint(blended, point => (own(point) - others(point)) / 2, same.Key, 0, error);
        }
        return blended;
    }

    /// <summary>Takes the cutters out of the piece; a cut face has the colour of its cutter.</summary>
    public static Piece Cut(Piece piece, IReadOnlyList<Piece> cutters, float radius, float error)
    {
        var hollow = Union(cutters, 0);
        var cut = Meshed(point => SmoothIntersection(piece.Solid(point), -hollow(point), radius), piece.Bounds, piece.Material, error);
        foreach (var cutter in cutters.Where(cutter => cutter.Material != piece.Material))
            cut = Paint(cut, point => (cutter.Solid(point) + piece.Solid(point)) / 2, cutter.Material, 0, error);
        return cut;
    }

    /// <summary>Paints what lies inside the region. The border fades over <paramref name="soft"/> metres.</summary>
    public static Piece Paint(Piece piece, Solid region, PieceMaterial material, float soft, float error)
    {
        var mesh = piece.Mesh.Copy().Refine(MiddleNearBorder);
        if (soft > 0)
            return piece.With(mesh.Each(vertex => vertex with { Tint = Vector3.Lerp(vertex.Tint, material.Color, Cover(vertex.Position)) }));
        var (inside, outside) = mesh.Cut(region);
        return piece.With(outside.Add(inside.Each(vertex => material.Apply(vertex) with { Outline = vertex.Outline })));

        float Cover(Vector3 point) => SmoothStep(soft / 2, -soft / 2, region(point));

        Vertex? MiddleNearBorder(Vertex a, Vertex b)
        {
            var length = Vector3.Distance(a.Position, b.Position);
            var middle = (a.Position + b.Position) / 2;
            var distance = region(middle);
            if (length < 3 * error || MathF.Abs(distance) > (length + soft) / 2)
                return null;
            var atA = region(a.Position);
            var atB = region(b.Position);
            var isNeeded =
                soft > 0 ? length > soft * .6f : MathF.Abs(distance - (atA + atB) / 2) > error && !(MathF.Min(atA, atB) < 0 && IsStraight());
            return isNeeded ? Vertex.Lerp(a, b, .5f) : null;

            // The cut finds a straight border exactly, however long the edge.
            bool IsStraight() => MathF.Abs(Vector3.Dot(region.Normal(a.Position, error), region.Normal(b.Position, error))) > .9995f;
        }
    }

    private static Solid Union(IReadOnlyList<Piece> pieces, float radius) =>
        point =>
        {
            var distance = pieces[0].Solid(point);
            for (var i = 1; i < pieces.Count; i++)
                if (pieces[i].Bounds.DistanceTo(point) <= MathF.Max(distance + radius, 0))
                    distance = radius > 0 ? SmoothUnion(distance, pieces[i].Solid(point), radius) : MathF.Min(distance, pieces[i].Solid(point));
            return distance;
        };

    private static Piece Meshed(Solid solid, Bounds bounds, PieceMaterial material, float error)
    {
        var cell = Math.Clamp(MathF.Min(7 * error, bounds.Shortest / 10), bounds.Longest / 110, bounds.Longest / 24);
        var scale = MesherCell / cell;
        var grid = bounds.Expanded(2.3f * cell);
        var net = SurfaceNet.Make(point => solid(point / scale) * scale, grid.Low * scale, grid.High * scale, MesherCell);
        var mesh = Simplifier.Run(net, error * scale, _ => 9 * MesherCell, _ => 1);
        return new Piece(mesh.Each(vertex => material.Apply(vertex with { Position = vertex.Position / scale })), solid, material);
    }
}
