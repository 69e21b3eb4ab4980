namespace Tesmira.Content;

/// <summary>How fine the meshes of body and clothes are in each place.</summary>
internal static class Detail
{
    /// <summary>The camera looks closely from the waist up, less at hands and legs, least at feet, which are inside shoes.</summary>
    public static float Importance(Vector3 p) =>
        p.Y < .10f ? .22f
        : MathF.Abs(p.X) > .52f ? .7f
        : Lerp(.28f, 1, SmoothStep(.55f, .95f, p.Y));

    /// <summary>The longest useful edge on the body: short where it bends, long between.</summary>
    public static float LongestEdge(Vector3 p)
    {
        const float shaft = .040f;
        var x = MathF.Abs(p.X);
        if (p.Y <= 1)
            return MathF.Min(Near(MathF.Abs(p.Y - .415f), .09f, .018f), Near(MathF.Abs(p.Y - .72f), .12f, .022f));
        if (x > .52f)
            return .012f;
        if (p.Y > 1.185f && x < .09f)
            return .013f; // the shadow below the chin ends there
        var shoulder = Near(MathF.Abs(x - .115f), .08f, .017f);
        var elbow = Near(MathF.Abs(x - .31f), .07f, .013f);
        var wrist = Near(MathF.Abs(x - .50f), .04f, .011f);
        return MathF.Min(shoulder, MathF.Min(elbow, wrist));

        static float Near(float distance, float reach, float edge) => Lerp(edge, shaft, SmoothStep(reach * .5f, reach, distance));
    }

    /// <summary>The longest useful edge of cloth, which lies further out and hides the joints a little.</summary>
    public static float LongestClothEdge(Vector3 p)
    {
        var besideNeck = p.Y > 1.15f && MathF.Abs(p.X) < .12f;
        return MathF.Min(1.35f * LongestEdge(p), besideNeck ? .016f : .030f);
    }
}
