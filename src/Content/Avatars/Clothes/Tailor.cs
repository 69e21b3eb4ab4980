using SkiaSharp;

namespace Tesmira.Content;

/// <summary>
/// What all garments of one body share: turning a solid into cloth with few triangles, adding edges and bands, and cutting a finished
/// garment into parts, one for each slot.
/// </summary>
internal sealed class Tailor(BodyPieces body, string item)
{
    private const float ArmHeight = BodyShape.ArmHeight - .003f;

    /// <summary>The darkest contact shadow: it never brings cloth into the darkest tone, whose edge would be ragged.</summary>
    private const float MaxShadow = .5f;

    public BodyPieces Body => body;
    public BodyShape Shape => body.Shape;
    public string Item => item;

    /// <summary>Fine ribs for hems and cuffs: colour 3 with lines in colour 2.</summary>
    public static Print Ribs =>
        new Print.Swatch(
            256,
            8,
            canvas =>
            {
                canvas.DrawRect(-4, -4, 264, 16, Ink.Fill(3));
                for (var i = 0; i < 32; i++)
                    canvas.DrawRect(i * 8 + 5, -4, 2, 16, Ink.Fill(2, .6f));
            }
        );

    /// <summary>
    /// Cloth in the shape of a solid. Near the curve "along", at which it will be cut, edges stay short: a narrow neckline
    /// would slip between long ones.
    /// </summary>
    public static Mesh MakeCloth(Solid solid, Vector3 low, Vector3 high, float cell, float error = .0006f, float edge = 0, Solid? along = null)
    {
        var mesh = SurfaceNet.Make(solid, low, high, cell);
        return Simplifier.Run(mesh, error, Longest, Detail.Importance).Color(1);

        float Longest(Vector3 p)
        {
            if (along != null)
                return MathF.Min(1.35f * Detail.LongestEdge(p), Math.Clamp(edge + MathF.Abs(along(p)) * .8f, edge, .030f));
            return edge > 0 ? edge : Detail.LongestClothEdge(p);
        }
    }

    /// <summary>Cloth for a collar, which is seen from close by: along the curve at which it will be cut it gets the shortest edges.</summary>
    public static Mesh MakeCollar(Solid solid, Vector3 low, Vector3 high, Solid along) => MakeCloth(solid, low, high, .0050f, .0005f, .007f, along);

    /// <summary>Waves for folds where cloth is pushed together. The window, from 0 to 1, fades them out elsewhere.</summary>
    public static float Fold(float along, float across, float waves, float depth, float window) =>
        depth * window * MathF.Sin(along * waves + 1.6f * MathF.Sin(across * waves * .31f));

    /// <summary>A point relative to the middle of the left sleeve.</summary>
    public static Vector3 InSleeve(Vector3 p) => OnLeftSide(p) - new Vector3(0, ArmHeight, BodyShape.ArmDepth);

    /// <summary>The body with this much room around it. Joined to a garment's own shape, it keeps skin from showing through.</summary>
    public float PaddedBody(Vector3 p, float room) => SmoothUnion(Shape.Trunk(p) - room, BodyShape.Arm(p) - room, .05f);

    /// <summary>The hole for a neck: an ellipsoid in front, open above the nape, which rises towards the shoulders.</summary>
    public static float NeckHole(Vector3 p, float height, float depth, Vector3 radius, float nape = 1.214f) =>
        SmoothUnion(Solids.Ellipsoid(p, new(0, height, depth), radius), nape - p.Y - .12f * MathF.Max(0, p.Z) + 1700 * MathF.Pow(p.X, 4), .020f);

    public static float RoundNeck(Vector3 p) => NeckHole(p, 1.232f, .010f, new(.057f, .046f, .057f));

    /// <summary>Both ends of the sleeves.</summary>
    public static IEnumerable<Mesh> Cuffs(Solid solid, float at, float length, Func<Mesh, Mesh> finish)
    {
        foreach (var side in (int[])[1, -1])
            yield return finish(
                Bands.Around(
                    solid,
                    new(side * at, ArmHeight, BodyShape.ArmDepth),
                    new(side, 0, 0),
                    Vector3.UnitY,
                    [
                        (-.004f, -.004f),
                        (-.001f, .0030f),
                        (.002f, .0032f),
                        (length * .5f, .0036f),
                        (length, .0012f),
                        (length + .001f, -.005f),
                        (length - .008f, -.021f),
                    ], // closed around the wrist
                    20,
                    .08f
                )
            );
    }

    /// <summary>A band around the trunk, hanging down from the given height.</summary>
    public static Mesh Belt(Solid solid, float height, float length, float thickness = .0030f, int columns = 44, bool isSnug = false) =>
        Bands
            .Around(
                solid,
                new(0, height, -.006f),
                -Vector3.UnitY,
                Vector3.UnitZ,
                [
                    (-.004f, -.004f),
                    (-.001f, thickness),
                    (.002f, thickness + .0002f),
                    (length * .5f, thickness + .0008f),
                    (length, thickness * .4f),
                    (length + .001f, -.006f),
                ],
                columns,
                isSnug: isSnug
            )
            .Color(1);

    /// <summary>A belt around the waist, which is as narrow as the waist above and as wide as the hips below.</summary>
    public static Mesh Waistband(Solid solid, float height, float length, float thickness) =>
        Belt(solid, height, length, thickness, 36, isSnug: true).Color(4);

    /// <summary>The Z at which a ray from the front comes this near to the cloth.</summary>
    public static float FrontOf(Solid solid, float x, float y, float above)
    {
        var z = .2f;
        for (var step = 0; step < 80 && solid(new(x, y, z)) > above; step++)
            z -= (solid(new(x, y, z)) - above) * .7f;
        return z;
    }

    /// <summary>Adds contact shadow to the mesh itself where other surfaces are near, which it measures at three points along each vertex's normal.</summary>
    public static Mesh Shade(Mesh mesh, Solid surroundings, float strength = 1)
    {
        var shades = new float[mesh.Vertices.Count];
        Parallel.For(
            0,
            shades.Length,
            i =>
            {
                var p = mesh.Vertices[i].Position;
                var normal = mesh.Vertices[i].Normal;
                var hidden = 0f;
                var weight = 1f;
                foreach (var reach in (ReadOnlySpan<float>)[.008f, .020f, .045f])
                {
                    var at = p + normal * reach;
                    var distance = MathF.Min(surroundings(at), Solids.Ellipsoid(at, new(0, BodyShape.Chin + .09f, 0), new(.09f, .088f, .085f)));
                    hidden += weight * Clamp01((reach - distance) / reach);
                    weight *= .75f;
                }
                shades[i] = Math.Clamp(hidden * .52f - .12f, 0, MaxShadow) * strength;
            }
        );
        var next = 0;
        return mesh.Each(vertex => vertex with { Shadow = MathF.Max(vertex.Shadow * strength, shades[next++]) });
    }

    /// <summary>
    /// Cuts a top into trunk and arms and adds the skin that shows at the neck and beyond the sleeves.
    /// </summary>
    public IEnumerable<PartDraft> FinishTop(IEnumerable<Mesh> pieces, Solid neck, float sleeve, Solid surroundings)
    {
        var trunk = new PartDraft(body, item, "Trunk");
        var leftArm = new PartDraft(body, item, "LeftArm");
        var rightArm = new PartDraft(body, item, "RightArm");
        foreach (var piece in pieces)
        {
            var (middle, sides) = Shade(piece, surroundings).Cut(p => MathF.Abs(p.X) - BodyShape.ShoulderLoop);
            var (left, right) = sides.Cut(p => -p.X);
            trunk.With(middle);
            leftArm.With(left);
            rightArm.With(right);
        }
        trunk.With(Shade(body.Trunk.Keep(p => neck(p) - .034f), surroundings));
        leftArm.With(body.LeftArm.Keep(p => sleeve - .022f - MathF.Abs(p.X)));
        rightArm.With(body.RightArm.Keep(p => sleeve - .022f - MathF.Abs(p.X)));
        return [trunk, leftArm, rightArm];
    }

    /// <summary>Cuts what is worn below the waist into hips and legs, and adds the finished legs.</summary>
    public IEnumerable<PartDraft> FinishBottom(
        IEnumerable<Mesh> pieces,
        IEnumerable<Mesh> legs,
        Solid? surroundings,
        IEnumerable<SpringBoneChain>? chains = null,
        Skeleton? skeleton = null
    )
    {
        var waist = new PartDraft(body, item, "Waist", skeleton) { BlendShapes = skeleton != null ? [Lap.Shape] : [] };
        var below = new PartDraft(body, item, "Legs").With(legs);
        waist.Chains.AddRange(chains ?? []);
        foreach (var piece in pieces)
        {
            if (surroundings != null)
                Shade(piece, surroundings, .55f);
            if (piece.Bones.Count > 0)
            {
                waist.With(piece); // a skirt with its own bones stays whole
                continue;
            }
            var (upper, lower) = piece.Cut(p => BodyShape.ThighLoop - p.Y);
            waist.With(upper);
            below.With(lower);
        }
        return [waist, below];
    }
}
