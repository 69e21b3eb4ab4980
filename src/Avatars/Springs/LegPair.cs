namespace Tesmira.Avatars;

/// <summary>
/// Where a bone of a skirt rests. A skirt is one tube around two legs: each side of it follows the leg that pushes it further out, and a seat
/// lifts what hangs below the legs.
/// </summary>
/// <param name="bone">A child of one leg, with the character upright.</param>
internal sealed class LegPair(SceneObject bone, SceneObject otherLeg)
{
    /// <summary>How soon the bone follows the other leg, as that one moves further out.</summary>
    private const float Eagerness = 1.5f;

    /// <summary>The own leg always keeps a part: with all of it on a raised leg, the hem would show what is worn below.</summary>
    private const float MaxShare = 0.88f;

    /// <summary>How much narrower each side gets beside a leg on a seat: there is less way around both than around a hem that swings.</summary>
    private const float Gathering = 0.7f;

    /// <summary>How far it still leans aside there, as a slope: a thigh on a seat is wider than the hips.</summary>
    private const float Room = 0.16f;

    private readonly SceneObject _leg = bone.Parent!;
    private readonly Vector3 _position = bone.LocalPosition;
    private readonly Quaternion _rotation = bone.LocalRotation;
    private readonly Vector3 _positionOnOther = Vector3.Transform(bone.Position, otherLeg.WorldToLocal);
    private readonly Quaternion _rotationOnOther = Quaternion.Inverse(otherLeg.Rotation) * bone.Rotation;

    /// <summary>Moves the bone to where it rests, and returns its rotation there.</summary>
    public Quaternion Place(float groundHeight)
    {
        var rotation = _leg.Rotation * _rotation;
        var otherRotation = otherLeg.Rotation * _rotationOnOther;
        // Bones of our characters point along -X, and those of a skirt have their Y axis outwards.
        var outwards = Vector3.Transform(Vector3.UnitY, rotation) + Vector3.Transform(Vector3.UnitY, otherRotation);
        var lead = Vector3.Dot(Vector3.Transform(Vector3.UnitX, rotation) - Vector3.Transform(Vector3.UnitX, otherRotation), outwards);
        var share = Math.Clamp(0.5f + Eagerness * lead, 0, MaxShare);
        var position = Vector3.Lerp(
            Vector3.Transform(_position, _leg.LocalToWorld),
            Vector3.Transform(_positionOnOther, otherLeg.LocalToWorld),
            share
        );
        position.Y = Math.Max(position.Y, groundHeight);
        bone.Position = position;
        return Close(Quaternion.Slerp(rotation, otherRotation, share));
    }

    /// <summary>What hangs beside a raised leg falls against it, and does not stand off.</summary>
    private Quaternion Close(Quaternion rotation)
    {
        var direction = -Vector3.Transform(Vector3.UnitX, rotation);
        var legDirection = -Vector3.Transform(Vector3.UnitX, _leg.Rotation);
        var raised = Math.Clamp(1 + legDirection.Y, 0, 1);
        // What lies on top stays as wide as it is, or the thigh would come through.
        var onTop = Math.Max(Vector3.Transform(Vector3.UnitY, rotation).Y, 0);
        var width = 1 - Gathering * raised * (1 - onTop);
        bone.LocalScale = new Vector3(1, width, width);
        var aside = Vector3.Normalize(otherLeg.Position - _leg.Position);
        var standingOff = Vector3.Dot(direction - legDirection, aside);
        var excess = standingOff - Math.Clamp(standingOff, -Room, Room);
        return Rotations.Between(direction, direction - raised * excess * aside) * rotation;
    }
}
