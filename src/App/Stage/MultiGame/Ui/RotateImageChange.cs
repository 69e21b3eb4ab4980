namespace Tesmira.Features;

/// <summary>Flips an image that has two sides; the sprite changes while it is edge-on.</summary>
public sealed class RotateImageChange : Component
{
    [Authored]
    private readonly int _rotateNum = 1;

    [Authored]
    private readonly float _rotateTime = 0.3f;

    [Authored]
    private readonly Image _targetImage;

    [Authored]
    private readonly Sprite _frontSprite;

    [Authored]
    private readonly Sprite _backSprite;

    private ImageSurface _surface;
    private Tween? _flip;
    private Action? _completeAction;

    public enum ImageSurface
    {
        Front,
        Back,
    }

    public void SetCompleteAction(Action? action) => _completeAction = action;

    public void SetSurface(ImageSurface surface)
    {
        if (surface == _surface)
            return;
        _surface = surface;
        _flip?.Complete();
        var flip = new Sequence();
        var angles = Owner.Angles;
        // The second half goes on to a full turn, since at 180 degrees the sprite would be mirrored.
        for (var turn = 0; turn < _rotateNum; turn++)
            flip.Append(Turn(0, 90)).Call(() => ChangeSurface(surface)).Append(Turn(90, 360));
        _flip = flip.BoundTo(Owner).Then(() => _completeAction?.Invoke());

        Tween Turn(float from, float to) => Tween.Value(from, to, _rotateTime / (2 * _rotateNum), y => Owner.Angles = angles with { Y = y });
    }

    private void ChangeSurface(ImageSurface surface)
    {
        _targetImage.Sprite = surface == ImageSurface.Back ? _backSprite : _frontSprite;
        _targetImage.SetNativeSize();
    }
}
