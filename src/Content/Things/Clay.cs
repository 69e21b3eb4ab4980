namespace Tesmira.Content;

/// <summary>Joins and carves pieces with soft seams, and paints them. Each keeps its colour, with a crisp border.</summary>
internal static class Clay
{
    /// <summary>The mesher's own steps are made for cells of this size, so every shape is scaled to fit them.</summary>
    private const float MesherCell = .005f;

    public static Piece Blend(IReadOnlyList<Piece> pieces, float radius, float error)
    {
        var blended = Meshed(Union(pieces, radius), Extent.Of(pieces).Grown(radius / 2), pieces[0].Coat, error);
        foreach (var same in pieces.GroupBy(piece => piece.Coat).Skip(1))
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
        var cut = Meshed(point => Common(piece.Solid(point), -hollow(point), radius), piece.Extent, piece.Coat, error);
        foreach (var cutter in cutters.Where(cutter => cutter.Coat != piece.Coat))
            cut = Paint(cut, point => (cutter.Solid(point) + piece.Solid(point)) / 2, cutter.Coat, 0, error);
        return cut;
    }

    /// <summary>Covers what lies inside the region. A soft border fades over so many metres.</summary>
    public static Piece Paint(Piece piece, Solid region, Coat coat, float soft, float error)
    {
        var mesh = piece.Mesh.Copy().Refine(MiddleNearBorder);
        if (soft > 0)
            return piece.With(mesh.Each(vertex => vertex with { Tint = Vector3.Lerp(vertex.Tint, coat.Color, Cover(vertex.Position)) }));
        var (inside, outside) = mesh.Cut(region);
        return piece.With(outside.Add(inside.Each(vertex => coat.Cover(vertex) with { Outline = vertex.Outline })));

        float Cover(Vector3 point) => Rise(soft / 2, -soft / 2, region(point));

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
                if (pieces[i].Extent.DistanceTo(point) <= MathF.Max(distance + radius, 0))
                    distance = radius > 0 ? Join(distance, pieces[i].Solid(point), radius) : MathF.Min(distance, pieces[i].Solid(point));
            return distance;
        };

    private static Piece Meshed(Solid solid, Extent extent, Coat coat, float error)
    {
        var cell = Math.Clamp(MathF.Min(7 * error, extent.Shortest / 10), extent.Longest / 110, extent.Longest / 24);
        var scale = MesherCell / cell;
        var bounds = extent.Grown(2.3f * cell);
        var net = SurfaceNet.Make(point => solid(point / scale) * scale, bounds.Low * scale, bounds.High * scale, MesherCell);
        var mesh = Simplifier.Run(net, error * scale, _ => 9 * MesherCell, _ => 1);
        return new Piece(mesh.Each(vertex => coat.Cover(vertex with { Position = vertex.Position / scale })), solid, coat);
    }
}
