using static Tesmira.Avatars.BlendShapeLocation;

namespace Tesmira.Features;

/// <summary>The rectangle around a face in fractions of the picture, turned clockwise in radians.</summary>
public readonly record struct NormalizedRect(float? XCenter, float? Width, float? Height, float? Rotation);

/// <summary>
/// Computes a head's pose and expression from the points of a face mesh. It learns the user's neutral face, so each camera needs its own.
/// </summary>
public sealed class MediaPipeHeadSolver
{
    private const float IrisMovementAmplifier = 1.5f;

    /// <summary>A wink begins when one eye is less than this fraction as open as the other. When the user looks down, they differ less.</summary>
    private const float WinkRatio = 0.05f;

    /// <summary>A wink ends above this fraction, so that noisy values cannot end it early and shut both eyes.</summary>
    private const float WinkEndRatio = 0.4f;

    /// <summary>Below this an eye counts as shut, above <see cref="EyeOpenThreshold"/> as open.</summary>
    private const float EyeShutThreshold = 0.6f;
    private const float EyeOpenThreshold = 0.8f;

    private readonly LowPassFilterVector3 _headPositionFilter = new(0.2f);
    private readonly LowPassFilterQuaternion _headRotationFilter = new(0.2f);
    private readonly LowPassFilterFloat _eyeOpenRatioFilter = new(0.015f);
    private readonly LowPassFilterFloat _mouthFunnelDefault = new(0.001f);
    private readonly LowPassFilterFloat _mouthFunnelResult = new(0.5f);
    private readonly LowPassFilterFloat _mouthJawResult = new(0.4f);
    private readonly FaceSide _left = new();
    private readonly FaceSide _right = new();
    private bool _isWinking;

    /// <summary>Replaced by a new dictionary in each update.</summary>
    public Dictionary<string, float> BlendShapes { get; private set; } = DictionaryZero();
    public Vector3 HeadPosition => _headPositionFilter.Get();
    public Quaternion HeadRotation => _headRotationFilter.HasValue ? _headRotationFilter.Get() : TrackingFace.CreateDefault().FaceQuaternion;
    public Vector2 FaceCenter { get; private set; }

    /// <summary>Solves one mesh. The numbers in the code are the indices that the model gives to its points.</summary>
    /// <param name="p">The mesh with its irises, relative to the picture's centre, in units of its shorter side, with Y pointing down.</param>
    public void UpdateLandmarks(ReadOnlySpan<Vector3> p, NormalizedRect headRect)
    {
        // The nearer the face, the longer all distances in it, so they are scaled back.
        var scale = 1 - SolveHead(p, headRect);
        BlendShapes = DictionaryZero();
        SolveEyelids(p);
        SolveGaze(p, scale);
        SolveBrows(p, scale);
        SolveMouth(p, scale);
    }

    /// <summary>Smooths less when there are few results a second.</summary>
    public void SetFpsForLpfAfactor(int fps)
    {
        if (!_headRotationFilter.HasValue)
            return;
        var factor = fps switch
        {
            < 3 => 0.5f,
            < 5 => 0.4f,
            < 7 => 0.3f,
            _ => 0.2f,
        };
        _headPositionFilter.SetA(factor);
        _headRotationFilter.SetA(factor);
    }

    private static float Clamp01(float value) => Math.Clamp(value, 0, 1);

    /// <summary>The ratio of a fast average to a slow one; 1 while the slow one is 0.</summary>
    private static float Ratio(float fast, float slow) => slow > 0 ? fast / slow : 1;

    /// <returns>The size of the face, as a fraction of the picture.</returns>
    private float SolveHead(ReadOnlySpan<Vector3> p, NormalizedRect headRect)
    {
        // From the chin to between the brows, and from cheek to cheek.
        var up = p[9] - p[200];
        var forward = Vector3.Cross(Directions.Unit(up), Directions.Unit(p[280] - p[50]));
        var yaw = Directions.SignedAngle(Vector3.UnitZ, forward with { Y = 0 }, Vector3.UnitY);
        var pitch = Directions.SignedAngle(Vector3.UnitZ, forward with { X = 0 }, Vector3.UnitX);
        var roll = Directions.Angle(up with { Z = 0 }, Vector3.UnitX);
        // Estimated from both sides of the face and the tip of the nose, unless the rectangle around the face is known.
        var position = new Vector3(0.35f * (p[366].Y + p[137].Y), 0.4f * p[1].X, 0);
        var size = 0.1f;
        if (headRect is ({ } centerX, { } width, { } height, { } rotation))
        {
            size = Math.Clamp(Math.Min(width, height), 0, 0.9f);
            FaceCenter = new Vector2((centerX - 0.5f) * 0.35f, position.X * (1 - size));
            position = new Vector3(FaceCenter.Y - 0.05f / size, FaceCenter.X, 1 - size);
            roll = 90 - float.RadiansToDegrees(rotation);
        }
        _headPositionFilter.Append(position);
        _headRotationFilter.Append(Rotations.FromAngles(-yaw, -(pitch + 5), roll));
        return size;
    }

    private void SolveEyelids(ReadOnlySpan<Vector3> p)
    {
        // From corner to corner of each eye, then from lid to lid.
        var width = (Vector3.Distance(p[362], p[263]) + Vector3.Distance(p[35], p[133])) / 2;
        var left = Vector3.Distance(p[386], p[374]) / width;
        var right = Vector3.Distance(p[159], p[145]) / width;
        if (!float.IsFinite(left + right))
            return;
        _left.LearnClosedLevel(left, _eyeOpenRatioFilter.Get());
        _right.LearnClosedLevel(right, _eyeOpenRatioFilter.Get());
        var openLevel = _eyeOpenRatioFilter.Append((left + right) / 2);
        var leftRatio = _left.OpenRatio(left, openLevel);
        var rightRatio = _right.OpenRatio(right, openLevel);
        var widest = Math.Max(leftRatio, rightRatio);
        // In a blink both eyes are shut, but never quite equally. That must not begin a wink, which would last if the user then looks down.
        var mayWink = _isWinking || widest >= EyeShutThreshold;
        _isWinking = mayWink && Math.Min(leftRatio, rightRatio) < (_isWinking ? WinkEndRatio : WinkRatio) * widest;
        if (!_isWinking)
        {
            leftRatio = (leftRatio + rightRatio) / 2;
            rightRatio = leftRatio;
        }
        BlendShapes[EyeBlinkLeft] = _left.Blink(leftRatio);
        BlendShapes[EyeBlinkRight] = _right.Blink(rightRatio);
    }

    private void SolveGaze(ReadOnlySpan<Vector3> p, float scale)
    {
        // Each iris (468, 473) is measured from the lower lid of the other eye. In the mean of both, the distance of the eyes cancels out.
        var gaze = (_left.Gaze((p[468] - (p[374] + p[380]) / 2) * scale) + _right.Gaze((p[473] - (p[145] + p[153]) / 2) * scale)) / 2;
        var aside = Math.Min(IrisMovementAmplifier * Math.Abs(gaze.X), 1);
        BlendShapes[gaze.X > 0 ? EyeLookOutLeft : EyeLookInLeft] = aside;
        BlendShapes[gaze.X > 0 ? EyeLookInRight : EyeLookOutRight] = aside;
        var upOrDown = Math.Min(Math.Abs(gaze.Y), 1);
        BlendShapes[gaze.Y > 0 ? EyeLookUpLeft : EyeLookDownLeft] = upOrDown;
        BlendShapes[gaze.Y > 0 ? EyeLookUpRight : EyeLookDownRight] = upOrDown;
    }

    private void SolveBrows(ReadOnlySpan<Vector3> p, float scale)
    {
        // From each brow to the forehead above it, which comes nearer when the brow is raised.
        var left = _left.Widening(Vector3.Distance(p[333], p[334]) * scale, BlendShapes[EyeBlinkLeft]);
        var right = _right.Widening(Vector3.Distance(p[104], p[105]) * scale, BlendShapes[EyeBlinkRight]);
        BlendShapes[EyeWideLeft] = float.Lerp(left, right, 0.7f);
        BlendShapes[EyeWideRight] = float.Lerp(right, left, 0.7f);
    }

    private void SolveMouth(ReadOnlySpan<Vector3> p, float scale)
    {
        // Between the corners of the mouth, then between the lips.
        var width = Vector3.Distance(p[78], p[308]) * scale;
        BlendShapes[MouthFunnel] = Clamp01(2 * (1 - Ratio(_mouthFunnelResult.Append(width), _mouthFunnelDefault.Append(width))));
        BlendShapes[JawOpen] = _mouthJawResult.Append(Clamp01(Vector3.Distance(p[13], p[14]) * scale * 9));
        // How high the corners stand between the lower lip (17) and the upper one (0).
        var height = p[0].Y - p[17].Y;
        BlendShapes[MouthSmileLeft] = _left.Smile(height == 0 ? 0 : (p[291].Y - p[17].Y) / height);
        BlendShapes[MouthSmileRight] = _right.Smile(height == 0 ? 0 : (p[61].Y - p[17].Y) / height);
    }

    /// <summary>The filters of one eye, brow and corner of the mouth.</summary>
    private sealed class FaceSide
    {
        /// <summary>Until the first blink, the closed level is assumed to be this fraction of the first value.</summary>
        private const float GuessedClosedLevel = 0.3f;

        /// <summary>As a part of the open level. If it were higher, the eyes of a user who has not blinked for a while would flutter shut.</summary>
        private const float MaxClosedLevel = 0.45f;
        private readonly LowPassFilterFloat _open = new(0.5f);
        private readonly LowPassFilterFloat _blink = new(0.5f);
        private readonly LowPassFilterVector2 _restingIris = new(0.01f);
        private readonly LowPassFilterVector2 _gaze = new(0.5f);
        private readonly LowPassFilterFloat _slowBrow = new(0.1f);
        private readonly LowPassFilterFloat _fastBrow = new(0.25f);
        private readonly LowPassFilterFloat _smile = new(0.5f);
        private float _closedLevel;

        /// <summary>Lowers the closed level to any lower value at once, and raises it slowly.</summary>
        public void LearnClosedLevel(float openness, float openLevel) =>
            _closedLevel = _open.HasValue
                ? Math.Min(_closedLevel + (_closedLevel < MaxClosedLevel * openLevel ? 0.0003f : 0), openness)
                : GuessedClosedLevel * openness;

        /// <returns>0 for an eye that is closed, 1 for one that is as open as usual.</returns>
        public float OpenRatio(float openness, float openLevel) =>
            openLevel == _closedLevel ? 0 : Math.Max((openness - _closedLevel) / (openLevel - _closedLevel), 0);

        public float Blink(float openRatio) => Snap(_blink.Append(1 - _open.Append(Snap(openRatio, EyeShutThreshold, EyeOpenThreshold))), 0.1f, 0.6f);

        public Vector2 Gaze(Vector3 iris) => _gaze.Append((iris.AsVector2() - _restingIris.Append(iris.AsVector2())) * 50);

        public float Widening(float brow, float blink)
        {
            var widening = Clamp01((1 - Ratio(_fastBrow.Append(brow), _slowBrow.Append(brow))) * 3.2f);
            return blink >= 0.9f ? 0 : widening;
        }

        /// <param name="corner">0 at the height of the lower lip, 1 at that of the upper one.</param>
        public float Smile(float corner) => _smile.Append(Clamp01((Math.Min(corner, 1) - 0.6f) * 2));

        private static float Snap(float value, float low, float high) =>
            value < low ? 0
            : value > high ? 1
            : value;
    }
}
