namespace Tesmira.Avatars;

/// <summary>
/// Where a bone of a skirt rests. A skirt is one tube around two legs: each side of it follows the leg that pushes it further out.
/// </summary>
/// <param name="bone">A child of one leg, with the character upright.</param>
internal sealed class LegPair(SceneObject bone, SceneObject otherLeg)
{
    /// <summary>How soon the bone follows the other leg, as that one moves further out.</summary>
    private const float Eagerness = 1.5f;

    /// <summary>The own leg always keeps a part: with all of it on a raised leg, the hem would show what is worn below.</summary>
    private const float MaxShare = 0.88f;

    /// <summary>How far both legs are raised at most when one moves about, and at least on a seat: 0 hangs down, 1 lies level.</summary>
    private const float WalkingLegs = 0.1f;
    private const float SeatedLegs = 0.5f;

    private readonly SceneObject _leg = bone.Parent!;
    private readonly Vector3 _position = bone.LocalPosition;
    private readonly Quaternion _rotation = bone.LocalRotation;
    private readonly Vector3 _positionOnOther = Vector3.Transform(bone.Position, otherLeg.WorldToLocal);
    private readonly Quaternion _rotationOnOther = Quaternion.Inverse(otherLeg.Rotation) * bone.Rotation;

    /// <summary>How firmly the legs hold the cloth, from 0 to 1: in a lap it doesn't swing.</summary>
    public float Hold { get; private set; }

    /// <summary>Moves the bone to where it rests, and returns its rotation there.</summary>
    public Quaternion Place()
    {
        var raised = 1 + Math.Min(DirectionOf(_leg).Y, DirectionOf(otherLeg).Y);
        Hold = Math.Clamp((raised - WalkingLegs) / (SeatedLegs - WalkingLegs), 0, 1);
        var rotation = _leg.Rotation * _rotation;
        var otherRotation = otherLeg.Rotation * _rotationOnOther;
        // Bones of our characters point along -X, and those of a skirt have their Y axis outwards.
        var outwards = Vector3.Transform(Vector3.UnitY, rotation) + Vector3.Transform(Vector3.UnitY, otherRotation);
        var lead = Vector3.Dot(Vector3.Transform(Vector3.UnitX, rotation) - Vector3.Transform(Vector3.UnitX, otherRotation), outwards);
        var share = Math.Clamp(0.5f + Eagerness * lead, 0, MaxShare) * (1 - Hold);
        bone.Position = Vector3.Lerp(
            Vector3.Transform(_position, _leg.LocalToWorld),
            Vector3.Transform(_positionOnOther, otherLeg.LocalToWorld),
            share
        );
        return Quaternion.Slerp(rotation, otherRotation, share);
    }

    private static Vector3 DirectionOf(SceneObject leg) => -Vector3.Transform(Vector3.UnitX, leg.Rotation);
}
