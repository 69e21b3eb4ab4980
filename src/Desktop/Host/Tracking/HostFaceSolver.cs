using System.Globalization;

namespace Tesmira.Desktop;

/// <summary>
/// Computes the 16 numbers from which the view animates a face, by comparing each measured face with this user's neutral one. While no face is seen,
/// they ease to a neutral face that looks ahead.
/// </summary>
internal sealed class HostFaceSolver
{
    /// <summary>A face that is hidden for a shorter time, for example by a hand, keeps its expression.</summary>
    private const float SecondsUntilLost = 0.4f;
    private const float SecondsToNeutral = 0.35f;
    private const float SecondsToAdjust = 8;
    private const float SecondsToLearnFace = 20;
    private const float SecondsToLearnLids = 3;

    /// <summary>The depth that leaves the avatar at its neutral position: the view computes 0.5 - 0.014 × depth, and 0.6 is neutral.</summary>
    private const float NeutralDepth = -0.1f / 0.014f;
    private static readonly float[] NeutralNumbers = [0, 0, NeutralDepth, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0];
    private readonly float[] _numbers = [.. NeutralNumbers];
    private FaceMeasures? _neutral;
    private float _secondsUnseen;

    /// <summary>Gradually adopts the user's current pose as the neutral one, since few cameras are straight in front of a face.</summary>
    public bool AutoAdjust { get; set; }

    /// <summary>Null until a face has been seen.</summary>
    public string? Record { get; private set; }

    /// <summary>Called when tracking stops. Keeps what it has learnt about the user's face.</summary>
    public void Clear()
    {
        Record = null;
        NeutralNumbers.CopyTo(_numbers, 0);
    }

    /// <param name="seconds">Since the last call.</param>
    public void Step(FaceMeasures? measured, float seconds)
    {
        if (measured is { } face && float.IsFinite(face.Angles.Length() + face.Lids.Length() + face.Gaze.Length() + face.Mouth.Length()))
        {
            // A face that is found again is blended in.
            _secondsUnseen = Math.Min(_secondsUnseen, SecondsUntilLost) - seconds;
            BlendTowards(Solve(face, Learn(face, seconds)), _secondsUnseen > 0 ? 0.3f : 1);
            _secondsUnseen = Math.Max(_secondsUnseen, 0);
        }
        else if (Record is not null)
        {
            _secondsUnseen += seconds;
            if (_secondsUnseen > SecondsUntilLost)
                BlendTowards(NeutralNumbers, BlendFactor(seconds, SecondsToNeutral));
        }
    }

    private static float BlendFactor(float seconds, float timeConstant) => 1 - MathF.Exp(-seconds / timeConstant);

    private static float Ramp(float value, float from, float to) => Math.Clamp((value - from) / (to - from), 0, 1);

    private static float[] Solve(FaceMeasures face, FaceMeasures neutral)
    {
        var offset = face.Position - neutral.Position;
        var angles = face.Angles - neutral.Angles;
        var lids = face.Lids / neutral.Lids;
        var nearer = Math.Clamp(face.Position.Z / neutral.Position.Z - 1, -0.5f, 0.8f);
        var widening = face.Mouth.X / neutral.Mouth.X - 1;
        var lift = face.Mouth.Y - neutral.Mouth.Y;
        var gaze = (face.Gaze - neutral.Gaze) / new Vector2(0.15f, 0.1f);
        // The view subtracts a dead zone, so it is added to the measured gaze here.
        var eyeX = -gaze.X - MathF.CopySign(TrackingData.LookDeadZone, gaze.X);
        var eyeY = gaze.Y + MathF.CopySign(TrackingData.LookDeadZone, gaze.Y);
        var jaw = Ramp(face.Mouth.Z, 0.15f, 2.2f);
        var smile = Ramp(0.85f * lift + 1.3f * widening, 0.08f, 0.9f);
        var funnel = Ramp(-widening, 0.06f, 0.3f);
        var x = -120 * offset.X;
        var y = 120 * offset.Y;
        var z = NeutralDepth + 25 * nearer;
        var left = Ramp(lids.X, 0.5f, 0.8f);
        var right = Ramp(lids.Y, 0.5f, 0.8f);
        // In the order in which the view reads them: position, eyes, jaw, angles, gaze of each eye, turn, smile, funnel.
        return [x, y, z, left, right, jaw, angles.X, -angles.Y, angles.Z, eyeX, eyeY, eyeX, eyeY, -angles.Y, smile, funnel];
    }

    private FaceMeasures Learn(FaceMeasures face, float seconds)
    {
        // The first face that is seen counts as neutral, with its tilt, since most cameras look at a face from above or below.
        var neutral =
            _neutral ?? face with { Angles = Vector3.UnitX * Math.Clamp(face.Angles.X, -20, 20), Lids = Vector2.Max(face.Lids, new Vector2(0.2f)) };
        var pose = AutoAdjust ? BlendFactor(seconds, SecondsToAdjust) : 0;
        var slow = BlendFactor(seconds, SecondsToLearnFace);
        // Closed eyes hardly change the neutral height of the lids.
        var areOpen = Vector2.Sum(face.Lids) > 0.7f * Vector2.Sum(neutral.Lids);
        _neutral = new FaceMeasures(
            Vector3.Lerp(neutral.Position, face.Position, pose),
            Vector3.Lerp(neutral.Angles, face.Angles, pose),
            Vector2.Lerp(neutral.Lids, face.Lids, areOpen ? BlendFactor(seconds, SecondsToLearnLids) : slow),
            Vector2.Lerp(neutral.Gaze, face.Gaze, slow),
            Vector3.Lerp(neutral.Mouth, face.Mouth, slow)
        );
        return _neutral.Value;
    }

    private void BlendTowards(float[] numbers, float factor)
    {
        for (var i = 0; i < _numbers.Length; i++)
            _numbers[i] = float.Lerp(_numbers[i], numbers[i], factor);
        Record = string.Join(' ', _numbers.Select(static number => number.ToString("F3", CultureInfo.InvariantCulture)));
    }
}
