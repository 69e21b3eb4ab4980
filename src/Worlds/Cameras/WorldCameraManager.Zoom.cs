namespace Tesmira.Worlds;

// Zooming in on a face, and back.
public sealed partial class WorldCameraManager
{
    /// <summary>From here a head and its shoulders fill the picture, also in a narrow window.</summary>
    private const float MinFaceRadius = 0.9f;

    /// <summary>From the eyes to the middle of the picture, so that ears and hair have room above.</summary>
    private const float BelowEyes = 0.18f;

    /// <summary>In metres for each metre of zoom. Faster, a view that was moved just before the default radius would jump.</summary>
    private const float MaxLeadBack = 4;

    /// <summary>
    /// The nearer the camera comes, the more it looks at the face that is nearest to the middle. It stops before that; from behind the user, it ends in
    /// their own eyes. On the way out it returns to the default look-at point little by little, from wherever the user has turned or moved it.
    /// </summary>
    /// <param name="shown">Whom the camera follows.</param>
    /// <returns>What the camera looks at, as an offset.</returns>
    private Vector3 LeadToFace(WorldPlayer shown, ref float radius)
    {
        var lookAtOffset = Parameter.LookAtOffset;
        var pivot = Parameter.LookAtPositionOrigin is { } origin ? origin.Position : shown.Owner.Position;
        if (radius > Parameter.Radius)
            return LeadBack(radius, HeadOf(shown).Y - pivot.Y);
        // In a friend's profile, the user's own avatar is hidden.
        var seen = App
            .Scene.GetAll<WorldPlayer>()
            .Where(static player => player.Owner.GetBelow<AvatarModerator>() != null)
            .MinBy(player => Vector3.DistanceSquared(HeadOf(player), pivot + lookAtOffset));
        var face = HeadOf(seen ?? shown);
        var endsInEyes = seen == shown && shown.IsMyAvatar && Vector3.Dot(shown.Owner.Forward, CameraTransform.Forward) > 0;
        var nearest = Math.Min(Parameter.Radius, endsInEyes ? MinTpsRadius : MinFaceRadius);
        var goal = endsInEyes ? face + MinTpsRadius * CameraTransform.Forward : face - BelowEyes * Vector3.UnitY;
        radius = Math.Max(radius, nearest);
        var part = nearest == Parameter.Radius ? 1 : (Parameter.Radius - radius) / (Parameter.Radius - nearest);
        return Vector3.Lerp(lookAtOffset, goal - pivot, part);
    }

    /// <summary>The way back ends at the default radius. Whatever is moved later or beyond that returns ever more slowly.</summary>
    /// <param name="headHeight">
    /// Above the pivot. From over the head of who sits, their seat would be cut off below. After getting up, the view stays as low until the next zoom outwards.
    /// </param>
    private Vector3 LeadBack(float radius, float headHeight)
    {
        var lookAtOffset = Parameter.LookAtOffset;
        var usual = _defaultTps.LookAtOffset;
        usual.Y = Math.Min(usual.Y, headHeight);
        var toDefault = _defaultTps.Radius - Parameter.Radius;
        if (Vector3.Distance(lookAtOffset, usual) < MaxLeadBack * toDefault)
            return Vector3.Lerp(lookAtOffset, usual, Math.Min(1, (radius - Parameter.Radius) / toDefault));
        return Vector3.Lerp(usual, lookAtOffset, Parameter.Radius / radius);
    }
}
