/*
 * Maps one smoothed record to a head position, angles in degrees and expression weights; it keeps
 * no state, and FirebaseFaceTracker calls it in each frame that yields a record.
 */
using static Tesmira.Avatars.BlendShapeLocation;

namespace Tesmira.Features;

/// <summary>Converts the host's tracking data into the avatar's units.</summary>
public static class AvatarDataConverter
{
    public static AvatarMotionData Convert(TrackingData data)
    {
        var nod = data.Euler.X;
        var turn = data.Euler.Y;
        var lean = data.Euler.Z;
        // Gaze counts only while the face is turned by 12 degrees or more and nods by at most 12;
        // otherwise all four directions are 0.
        var look = Math.Abs(turn) < 12 || Math.Abs(nod) > 12 ? Vector4.Zero : data.Look;
        var up = look.X;
        var down = look.Y;
        var left = look.Z;
        var right = look.W;
        // Eyes hold openness, so blinks are inverted. A look to the left turns the left eye out
        // and the right eye in.
        var weights = new ARKitBlendShapeLocation
        {
            [EyeBlinkLeft] = 1 - data.Eyes.X,
            [EyeBlinkRight] = 1 - data.Eyes.Y,
            [EyeLookDownLeft] = down,
            [EyeLookDownRight] = down,
            [EyeLookInLeft] = right,
            [EyeLookInRight] = left,
            [EyeLookOutLeft] = left,
            [EyeLookOutRight] = right,
            [EyeLookUpLeft] = up,
            [EyeLookUpRight] = up,
            [JawOpen] = data.Jaw,
            [MouthFunnel] = data.Funnel,
            [MouthSmileLeft] = data.Smile,
            [MouthSmileRight] = data.Smile,
        };
        // The axes swap: vertical position goes into X. Nods change sign and grow, so 10 becomes
        // -13 and -10 becomes 14; an upright head has roll 90.
        return new AvatarMotionData(
            new Vector3(data.Position.Y / 540, data.Position.X / -480, 0.5f - 0.014f * data.Position.Z),
            new Vector3(-turn, nod * (nod >= 0 ? -1.3f : -1.4f), 90 - lean),
            weights
        );
    }
}
