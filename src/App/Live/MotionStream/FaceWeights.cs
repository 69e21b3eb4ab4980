/*
 * Turns the named weights of a tracked face into the integer fields of the message. One table ties
 * each name to its field, and Write walks through that table rather than the given weights. Names
 * that are not in it therefore do not travel.
 */
using FaceBlendShapes = Nobrin.Tesmira.Sarnet.AvatarMotionTrack.Types.FaceBlendShapes;

namespace Tesmira.Features;

/// <summary>Which weights of a face travel. On the way they are whole thousandths.</summary>
internal static class FaceWeights
{
    private const float Thousandths = 1000;

    /// <summary>
    /// The names must match the keys of the given dictionary exactly, or the weight goes out as 0.
    /// Both delegates of an entry must mean the same field, which the compiler cannot check.
    /// </summary>
    private static readonly Weight[] All =
    [
        new("eyeBlink_L", face => face.EyeBlinkLeft, (face, value) => face.EyeBlinkLeft = value),
        new("eyeBlink_R", face => face.EyeBlinkRight, (face, value) => face.EyeBlinkRight = value),
        new("eyeLookDown_L", face => face.EyeLookDownLeft, (face, value) => face.EyeLookDownLeft = value),
        new("eyeLookDown_R", face => face.EyeLookDownRight, (face, value) => face.EyeLookDownRight = value),
        new("eyeLookIn_L", face => face.EyeLookInLeft, (face, value) => face.EyeLookInLeft = value),
        new("eyeLookIn_R", face => face.EyeLookInRight, (face, value) => face.EyeLookInRight = value),
        new("eyeLookOut_L", face => face.EyeLookOutLeft, (face, value) => face.EyeLookOutLeft = value),
        new("eyeLookOut_R", face => face.EyeLookOutRight, (face, value) => face.EyeLookOutRight = value),
        new("eyeLookUp_L", face => face.EyeLookUpLeft, (face, value) => face.EyeLookUpLeft = value),
        new("eyeLookUp_R", face => face.EyeLookUpRight, (face, value) => face.EyeLookUpRight = value),
        new("eyeWide_L", face => face.EyeWideLeft, (face, value) => face.EyeWideLeft = value),
        new("eyeWide_R", face => face.EyeWideRight, (face, value) => face.EyeWideRight = value),
        new("jawOpen", face => face.JawOpen, (face, value) => face.JawOpen = value),
        new("mouthClose", face => face.MouthClose, (face, value) => face.MouthClose = value),
        new("mouthFunnel", face => face.MouthFunnel, (face, value) => face.MouthFunnel = value),
        new("mouthSmile_L", face => face.MouthSmileLeft, (face, value) => face.MouthSmileLeft = value),
        new("mouthSmile_R", face => face.MouthSmileRight, (face, value) => face.MouthSmileRight = value),
    ];

    /// <summary>Fills the message; a missing weight is 0.</summary>
    public static void Write(IReadOnlyDictionary<string, float> weights, FaceBlendShapes message)
    {
        // Every field is written each time, because AvatarMotionTrackBuilder passes the same
        // message again and an old weight would otherwise remain. A weight of 0.4567 becomes 456.7
        // and travels as 457; exact halves go to the even neighbour, so 0.0625 becomes 62. Nothing
        // is clamped: 1.2 travels as 1200.
        foreach (var weight in All)
            weight.Write(message, (int)MathF.Round(weights.GetValueOrDefault(weight.Name) * Thousandths));
    }


    private sealed record Weight(string Name, Func<FaceBlendShapes, int> Read, Action<FaceBlendShapes, int> Write);
}
