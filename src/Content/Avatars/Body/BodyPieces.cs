namespace Tesmira.Content;

/// <summary>
/// The skin of one body, meshed once and cut at the loops of <see cref="BodyShape"/>. Every piece of skin that any part shows is taken from
/// here, so neighbours always share their edge vertices.
/// </summary>
internal sealed class BodyPieces
{
    private static readonly Lazy<BodyPieces> Smaller = new(() => new BodyPieces(BodyShape.F001));
    private static readonly Lazy<BodyPieces> Taller = new(() => new BodyPieces(BodyShape.M001));

    private BodyPieces(BodyShape shape)
    {
        Shape = shape;
        Skeleton = new BodySkeleton(shape);
        var (upper, lower) = Mesh(shape).Cut(p => BodyShape.WaistLoop - p.Y);
        (Waist, Legs) = lower.Cut(p => BodyShape.ThighLoop - p.Y);
        var (middle, sides) = upper.Cut(p => MathF.Abs(p.X) - BodyShape.ShoulderLoop);
        (Trunk, var neck) = middle.Cut(p => p.Y - BodyShape.NeckLoop);
        Neck = neck.Keep(p => p.Y - 1.325f);
        (LeftArm, LeftHand) = sides.Keep(p => -p.X).Cut(p => p.X - BodyShape.WristLoop);
        (RightArm, RightHand) = sides.Keep(p => p.X).Cut(p => -p.X - BodyShape.WristLoop);
    }

    /// <summary>Both bodies, each made when it is first needed.</summary>
    public static IEnumerable<BodyPieces> Both => [Smaller.Value, Taller.Value];

    public BodyShape Shape { get; }
    public Skeleton Skeleton { get; }
    public Mesh Neck { get; }
    public Mesh Trunk { get; }
    public Mesh Waist { get; }
    public Mesh Legs { get; }
    public Mesh LeftArm { get; }
    public Mesh RightArm { get; }
    public Mesh LeftHand { get; }
    public Mesh RightHand { get; }

    /// <summary>One closed surface from toes to neck; grid lines are close where the shape is small.</summary>
    private static Mesh Mesh(BodyShape shape)
    {
        const float arm = BodyShape.ArmHeight;
        var xs = SurfaceNet.Lines(-.640f, .640f, .0075f, (-.64f, -.495f, .0023f), (.495f, .64f, .0023f));
        var ys = SurfaceNet.Lines(-.006f, 1.345f, .0075f, (arm - .036f, arm + .030f, .0028f), (0, .10f, .005f));
        var zs = SurfaceNet.Lines(-.135f, .14f, .0075f, (-.052f, .052f, .0028f));
        var mesh = SurfaceNet.Make(shape.Distance, xs, ys, zs);
        return Simplifier.Run(mesh, .0005f, Detail.LongestEdge, Detail.Importance).WithSurface(Surface.Skin).Each(ShadeBelowChin);
    }

    private static Vertex ShadeBelowChin(Vertex vertex)
    {
        var p = vertex.Position;
        const float chin = BodyShape.Chin;
        vertex.Shadow =
            SmoothStep(chin - .078f, chin - .064f, p.Y + p.X * p.X * 6)
            * SmoothStep(-.05f, .0f, p.Z)
            * SmoothStep(.080f, .060f, MathF.Abs(p.X))
            * .95f;
        return vertex;
    }
}
