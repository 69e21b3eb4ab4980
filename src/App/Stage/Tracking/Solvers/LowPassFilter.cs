namespace Tesmira.Features;

/// <summary>
/// A running average. Each value moves it towards itself by the fraction a. Without an initial value it begins at the first one. A value
/// that is not finite is skipped: it would stay in the average for good.
/// </summary>
public abstract class LowPassFilter<T>(float a, T? initial)
    where T : struct
{
    private float _a = Math.Clamp(a, 0, 1);
    private T? _avg = initial;

    public bool HasValue => _avg.HasValue;

    public T Get() => _avg.GetValueOrDefault();

    public T Append(T value)
    {
        if (IsFinite(value))
            _avg = _avg is { } average ? Move(average, value, _a) : value;
        return Get();
    }

    public void SetA(float factor) => _a = factor;

    protected abstract bool IsFinite(T value);

    protected abstract T Move(T average, T value, float factor);
}

public sealed class LowPassFilterFloat(float a, float? initial = null) : LowPassFilter<float>(a, initial)
{
    protected override bool IsFinite(float value) => float.IsFinite(value);

    protected override float Move(float average, float value, float factor) => average + (value - average) * factor;
}

public sealed class LowPassFilterVector2(float a, Vector2? initial = null) : LowPassFilter<Vector2>(a, initial)
{
    protected override bool IsFinite(Vector2 value) => float.IsFinite(value.LengthSquared());

    protected override Vector2 Move(Vector2 average, Vector2 value, float factor) => average + (value - average) * factor;
}

public sealed class LowPassFilterVector3(float a, Vector3? initial = null) : LowPassFilter<Vector3>(a, initial)
{
    protected override bool IsFinite(Vector3 value) => float.IsFinite(value.LengthSquared());

    protected override Vector3 Move(Vector3 average, Vector3 value, float factor) => average + (value - average) * factor;
}

public sealed class LowPassFilterQuaternion(float a, Quaternion? initial = null) : LowPassFilter<Quaternion>(a, initial)
{
    protected override bool IsFinite(Quaternion value) => float.IsFinite(value.LengthSquared());

    protected override Quaternion Move(Quaternion average, Quaternion value, float factor) =>
        Quaternion.Lerp(average, value, Math.Clamp(factor, 0, 1));
}

/// <summary>Smooths a target that may be missing; while it is, the average stays as it was.</summary>
public sealed class LowPassFilterTransformData(float a, TransformData? initial)
{
    private readonly LowPassFilterVector3 _position = new(a, initial?.Position ?? Vector3.Zero);
    private readonly LowPassFilterQuaternion _rotation = new(a, initial?.Rotation);

    public TransformData? Append(TransformData? input) =>
        input is null ? null : new TransformData(_position.Append(input.Position), _rotation.Append(input.Rotation));
}

/// <summary>Smooths all targets of the pose solver.</summary>
public sealed class LowPassFilterOutput(float a, MyPoseSolverOutput initial)
{
    private readonly LowPassFilterTransformData _rightHand = new(a, initial.RightHand);
    private readonly LowPassFilterTransformData _rightElbow = new(a, initial.RightElbow);
    private readonly LowPassFilterTransformData _leftHand = new(a, initial.LeftHand);
    private readonly LowPassFilterTransformData _leftElbow = new(a, initial.LeftElbow);

    public MyPoseSolverOutput Append(MyPoseSolverOutput output) =>
        new(
            _rightHand.Append(output.RightHand),
            _rightElbow.Append(output.RightElbow),
            _leftHand.Append(output.LeftHand),
            _leftElbow.Append(output.LeftElbow)
        );
}
