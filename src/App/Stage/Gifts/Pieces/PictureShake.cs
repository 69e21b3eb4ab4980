namespace Tesmira.Features;

/// <summary>Shakes the picture for a moment when it is switched on: something heavy has landed.</summary>
public sealed class PictureShake : Component
{
    /// <summary>In halves of the picture's height.</summary>
    private const float Strength = 0.035f;
    private const float Seconds = 0.5f;
    private const float ShakesPerSecond = 9;

    private Camera? _camera;
    private float _time;
    private float _shift;

    /// <summary>After the cameras.</summary>
    protected override int LateOrder => 50;

    protected override void OnEnable()
    {
        _camera = App.Scene.MainCamera;
        _time = 0;
    }

    /// <summary>Whoever sets the lens meanwhile finds it as they left it, and replaces no part of the shake.</summary>
    protected override void OnUpdate() => ShiftTo(0);

    protected override void OnLate()
    {
        if (_time >= Seconds)
            return;
        _time += App.Time.Delta;
        var rest = Math.Max(0, 1 - _time / Seconds);
        ShiftTo(-Strength * rest * rest * MathF.Sin(MathF.Tau * ShakesPerSecond * _time));
    }

    protected override void OnDisable() => ShiftTo(0);

    /// <summary>On top of what others shift the picture by, as beside a sheet.</summary>
    private void ShiftTo(float shift)
    {
        if (_camera == null)
            return;
        _camera.LensShift += new Vector2(0, shift - _shift);
        _shift = shift;
    }
}
