namespace Tesmira.Worlds;

/// <summary>Where a held piece is dropped to put it away.</summary>
public sealed class RoomDropItemArea : Component
{
    private readonly ReactiveProperty<bool> _isInside = new();

    /// <summary>Half the area's width, and its height from the lower edge, as fractions of the size of the screen's middle column.</summary>
    [Authored]
    private readonly Vector2 _deleteArea = new(0.2f, 0.13f);

    [Inject]
    private readonly IDeviceUtil _deviceUtil;

    public ReadOnlyReactiveProperty<bool> IsInDropDownArea => _isInside;

    protected override void OnStart() =>
        _isInside.Skip(1).Where(_ => Running).ThrottleFirst(TimeSpan.FromMilliseconds(100)).Subscribe(ShowFeedback).AddTo(this);

    protected override void OnUpdate()
    {
        if (App.Input.Touches is [var touch, ..])
            _isInside.Value =
                touch.Position.Y <= _deleteArea.Y * App.Screen.Height
                && MathF.Abs(touch.Position.X - App.Screen.Width / 2f) <= _deleteArea.X * App.Screen.ColumnWidth;
    }

    protected override void OnDisable()
    {
        _isInside.Value = false;
        Owner.KillTweens();
        Owner.LocalScale = Vector3.One;
    }

    private void ShowFeedback(bool isInside)
    {
        Owner.KillTweens();
        Owner.ScaleTo(new(isInside ? 1.2f : 1), isInside ? 0.3f : 0.2f);
        if (isInside)
            _deviceUtil.Vibrate(400, 80);
    }
}
