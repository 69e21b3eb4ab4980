namespace Tesmira.Features;

/// <summary>Photos and stamps are framed for an ordinary head. This makes room for tall hair and hats.</summary>
public static class HeadwearFraming
{
    /// <summary>Metres between the headwear and the picture's upper edge.</summary>
    private const float Air = 0.02f;

    /// <summary>Moves the camera so far back that the picture shows the headwear whole. Its lower edge stays where it was.</summary>
    public static void BackAwayFromHeadwear(this Camera camera, ICharacterView character)
    {
        if (character.GetTransform(Bone.Head) is not { } head || character.GetTopOfHeadwear(withGifts: false) is not { } top)
            return;
        var seen = Vector3.Transform(head.Position with { Y = top + Air }, camera.Owner.WorldToLocal);
        var slope = MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2);
        var hidden = Math.Max(0, seen.Y - seen.Z * slope);
        camera.Owner.LocalPosition += Vector3.Transform(new Vector3(0, hidden / 2, -hidden / 2 / slope), camera.Owner.LocalRotation);
    }
}
