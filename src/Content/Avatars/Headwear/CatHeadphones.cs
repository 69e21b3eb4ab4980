namespace Tesmira.Content;

/// <summary>Headphones with cat ears. Like hats, they begin outside the 31 mm that hair may fill.</summary>
internal static class CatHeadphones
{
    private const float Width = .1425f;
    private const float Height = .1510f;

    private static readonly Vector3 Center = new(0, BodyShape.Chin + .146f, -.014f);

    /// <summary>The left ear, from its root to the tip and back.</summary>
    private static readonly Vector2[] Outline = Points.Of("-33,-8 -31,8 -25,26 -16,43 -6,54 1,56 7,51 16,36 25,18 32,0 33,-8 0,-9");

    public static IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        var part = new PartDraft(body, item, "ACC_FrontCenterHair").With(
            Piece(p => MathF.Min(Band(p), Disc(p, .1520f, .0365f, .0095f, .0060f)), .0036f).Color(1),
            Piece(Accent, .0030f).Color(2),
            // Down to the ear: some hair leaves it free.
            Piece(p => Disc(p, .1268f, .0340f, .0197f, .0070f), .0040f).Color(3),
            CatEars(1, .0075f).Color(1),
            CatEars(.60f, .0090f).Color(2)
        );
        part.Colliders.AddRange([OverEar(body, 1), OverEar(body, -1)]);
        return [part];
    }

    /// <summary>A ball outside the cup and before it: an ear that stays out of it comes out behind the cup.</summary>
    private static SpringBoneCollider OverEar(BodyPieces body, int side)
    {
        var fromHead = body.Shape.FitHead(new(side * .2525f, BodyShape.Chin + .131f, .0245f)) - body.Skeleton.PositionOf("Head");
        return new(Ears.ColliderOver(side), "Head", new(-fromHead.Y, fromHead.Z, fromHead.X), .150f * body.Shape.HeadSize, 0);
    }

    private static Mesh Piece(Solid solid, float cell) =>
        Tailor.MakeCloth(solid, new(-.19f, BodyShape.Chin + .04f, -.07f), new(.19f, BodyShape.Chin + .39f, .06f), cell, .0006f, .022f);

    private static float Accent(Vector3 p) =>
        SmoothIntersection(Disc(p, .1625f, .0260f, .0030f, .0020f), -Disc(p, .1650f, .0175f, .0050f, .0020f), .002f);

    private static float Band(Vector3 point)
    {
        var p = OnLeftSide(point) - Center;
        var outward = (MathF.Sqrt(p.X * p.X / (Width * Width) + p.Y * p.Y / (Height * Height)) - 1) * Width;
        return SmoothIntersection(Solids.Plate(MathF.Abs(outward) - .0060f, MathF.Abs(p.Z) - .0120f, .0025f), -.030f - p.Y, .003f);
    }

    /// <summary>A cup over the ear, as a flat disc.</summary>
    private static float Disc(Vector3 point, float x, float radius, float half, float rounding)
    {
        var p = OnLeftSide(point) - Center - new Vector3(x, -.046f, .002f);
        return Solids.Plate(MathF.Sqrt(p.Y * p.Y * .86f + p.Z * p.Z) - radius, MathF.Abs(p.X) - half, rounding);
    }

    private static Mesh CatEars(float size, float half)
    {
        var (sin, cos) = MathF.SinCos(.62f);
        var root = new Vector2(sin * Width, cos * Height);
        var up = Vector2.Normalize(root / new Vector2(Width * Width, Height * Height));
        var ears = new Mesh();
        foreach (var side in (int[])[1, -1])
        {
            var outline = Enumerable
                .Range(0, 24)
                .Select(i => SplineAt(Outline, i / 23f))
                .Select(point => root + Turned(point * size, up))
                .Select(point => point with { X = point.X * side });
            ears.AddPlate([.. side > 0 ? outline.Reverse() : outline], Center, half);
        }
        return ears;

        static Vector2 Turned(Vector2 p, Vector2 up) => new Vector2(up.Y, -up.X) * p.X + up * (p.Y + .003f);
    }
}
