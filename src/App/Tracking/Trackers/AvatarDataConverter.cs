/*
 * Maps one sample of tracked head and face values to the avatar's rotation, position and blend
 * shapes, with fixed scales and no state.
 */
namespace Tesmira.Features;

/// <summary>From the host's units to the avatar's.</summary>
public static class AvatarDataConverter
{
    public static AvatarMotionData Convert(TrackingData data)
    {
        var (nod, turn, lean) = (data.Euler.X, data.Euler.Y, data.Euler.Z);
        // The gaze counts while the head is turned by at least 12 and nods by at most 12: turn 15
        // with nod 5 keeps it, turn 5 or nod 13 sets it to zero.
        var look = Math.Abs(turn) < 12 || Math.Abs(nod) > 12 ? Vector4.Zero : data.Look;
        var (up, down, left, right) = (look.X, look.Y, look.Z, look.W);
        // A nod changes sign and is scaled by its direction: 10 becomes -13, and -10 becomes 14.
        // Looking left moves the left eye outwards and the right eye inwards.
        return new AvatarMotionData
        {
            Euler = new Vector3(-turn, nod * (nod >= 0 ? -1.3f : -1.4f), 90 - lean),
            Position = new Vector3(data.Position.Y / 540, data.Position.X / -480, 0.5f - 0.014f * data.Position.Z),
            BlendShape = new ARKitBlendShapeLocation
            {
                EyeBlinkLeft = 1 - data.Eyes.X,
                EyeBlinkRight = 1 - data.Eyes.Y,
                EyeLookUpLeft = up,
                EyeLookUpRight = up,
                EyeLookDownLeft = down,
                EyeLookDownRight = down,
                EyeLookOutLeft = left,
                EyeLookInRight = left,
                EyeLookInLeft = right,
                EyeLookOutRight = right,
                JawOpen = data.Jaw,
                MouthSmileLeft = data.Smile,
                MouthSmileRight = data.Smile,
                MouthFunnel = data.Funnel,
            },
        };
    }
}
