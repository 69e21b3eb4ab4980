/*
 * Makes both ears from one distance function, which is turned into a mesh for the left ear,
 * simplified, shaded in its hollow and then mirrored. Ear and Fold both measure in the ear's own
 * space through InEar, so shape and shading stay aligned. Ears with a point also get two bones and
 * a spring chain on each side, added after mirroring because each mesh has its own weights.
 */
namespace Tesmira.Content;

/// <summary>A pair of ears with an inner fold; mostly hidden by hair. An elf's end in a point of the given length.</summary>
internal sealed record Ears(float Size = 1, float Point = 0)
{
    private static readonly Matrix4x4 Turn = Matrix4x4.CreateRotationY(-.28f) * Matrix4x4.CreateRotationX(-.18f);

    private static readonly Vector3 Root = new(.102f, BodyShape.Chin + .094f, -.018f);

    /// <summary>
    /// A longer point also rises and goes back by .35 of its length: .085 moves the tip up and back
    /// by about .030.
    /// </summary>
    private Vector3 Tip => new(.106f + Point, BodyShape.Chin + .115f + .35f * Point, -.018f - .35f * Point);

    /// <summary>The collider of what is worn over the left (1) or right (-1) ear. A long ear folds back behind it.</summary>
    public static string ColliderOver(int side) => side > 0 ? "OverLeftEar" : "OverRightEar";

    public IEnumerable<PartDraft> Make(BodyPieces body, string item)
    {
        const float chin = BodyShape.Chin;
        var left = SurfaceNet.Make(
            Ear,
            new(.085f, chin + .05f - (Size - 1) * .04f, -.05f - Point),
            new(.135f + Point, chin + .135f + Point + (Size - 1) * .1f, .03f),
            .0021f
        );
        left = Simplifier
            .Run(left, .0007f, p => Fold(p) > .02f ? .0065f : .012f, _ => 1)
            .WithSurface(Surface.Skin)
            .Each(vertex => vertex with { Uv = new(.001f), Shadow = Fold(vertex.Position) });
        var right = left.Mirror();
        var part = new PartDraft(body, item, "Ears");
        if (Point > 0)
        {
            AddBone(part, left, 1);
            AddBone(part, right, -1);
        }
        return [part.With(left, right)];
    }

    private void AddBone(PartDraft part, Mesh ear, int side)
    {
        var name = side > 0 ? "AccLeftEar" : "AccRightEar";
        var root = part.Body.Shape.FitHead(OnSide(Root));
        var tip = part.Body.Shape.FitHead(OnSide(Tip));
        var along = Vector3.Normalize(tip - root);
        // Takes from Z its share along the ear, which leaves a second axis at right angles to the
        // first.
        var second = Vector3.Normalize(Vector3.UnitZ - along * along.Z);
        var head = part.Skeleton["Head"];
        var bone = part.Skeleton.Add(name + "1", "Head", along, second, root);
        part.Skeleton.Add(name + "2", name + "1", along, second, tip);
        part.Chains.Add(new SpringBoneChain([name + "1"], name + "2", Stiffness: 900, Drag: .3f, Radius: .002f, Limit: 50, [ColliderOver(side)]));
        ear.Bones.AddRange(ear.Vertices.Select(vertex => WeightsAt(vertex.Position)));

        Vector3 OnSide(Vector3 p) => p with { X = p.X * side };

        BoneMix WeightsAt(Vector3 p)
        {
            // The base stays with the head; from .030 along the ear the vertex follows the ear
            // bone fully. The right ear is mirrored back first, as Root and Tip describe the left.
            var share = SmoothStep(0, .030f, Vector3.Dot(OnSide(p) - Root, Vector3.Normalize(Tip - Root)));
            return new(head, bone, 0, 0, new(1 - share, share, 0, 0));
        }
    }

    private float Ear(Vector3 point)
    {
        // Size acts through p. The capsule of the long point takes the unscaled point instead, so
        // Size does not change it.
        var p = InEar(point);
        var shell = Solids.Ellipsoid(p, default, new(.0065f, .031f, .0185f));
        if (Point > 0)
            shell = SmoothUnion(shell, Solids.Capsule(point, Root, Tip, .015f, .0022f), .010f);
        var bowl = Bowl(p);
        var ridge = Solids.Capsule(p, new(.0015f, -.012f, .004f), new(.0015f, .012f, -.003f), .0022f, .0016f);
        return SmoothUnion(SmoothIntersection(shell, -bowl, .004f), ridge, .003f);
    }

    /// <summary>
    /// The edges are reversed: 0 from .004 outside the hollow, 1 from .0045 inside it.
    /// </summary>
    private float Fold(Vector3 point) => SmoothStep(.004f, -.0045f, Bowl(InEar(point)));

    /// <summary>The distance to the hollow of the ear, which is also where it is shaded.</summary>
    private static float Bowl(Vector3 p) => Solids.Ellipsoid(p, new(.0085f, .004f, .002f), new(.0065f, .020f, .0108f));

    private Vector3 InEar(Vector3 point)
    {
        var p = OnLeftSide(point) - new Vector3(.1000f, BodyShape.Chin + .088f, -.014f);
        p = Vector3.Transform(p, Turn) / Size;
        // A height of .03 becomes .0264 and -.03 becomes -.0336, so the ear reaches further up
        // than down.
        p.Y *= 1 - p.Y * 4; // wider above than at the lobe
        return p;
    }
}
