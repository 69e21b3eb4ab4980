/*
 * Shows and hides a panel by tweening its position, which only Lower sets: share 0 is in place,
 * and 1 is a full menu height below. Open activates the layer before it moves, and both ways of
 * closing end in CloseImmediately.
 */
namespace Tesmira.Features;

/// <summary>Slides a panel in from below and out again, by the height of its menu "Vertical".</summary>
public sealed class GachaLayerOpenCloseHelper(SceneObject layer)
{
    private const float AnimationTime = 0.28f;

    private readonly SceneObject _menu =
        layer.FindDeep("Vertical", includeInactive: true) ?? throw new ArgumentException($"The gacha main layer object {layer.Name} is not valid.");

    public void Open(Action? endCallback)
    {
        layer.Active = true;
        // Has to come after the activation and before Lower, which reads the menu's height.
        App.Ui.LayoutNow();
        Lower(1);
        TweenUtil.ValueTo(layer, AnimationTime, 0, Ease.OutCubic, value => Lower(1 - value), endCallback);
    }

    public void Close() => TweenUtil.ValueTo(layer, AnimationTime, 0, Ease.InCubic, Lower, CloseImmediately);

    public void CloseImmediately()
    {
        // Stops a running tween first, so that it doesn't go on moving the hidden layer.
        layer.KillTweens();
        layer.Active = false;
    }

    private void Lower(float share) => layer.Rect.Position = new Vector2(0, -share * _menu.Rect.Area.Height);
}
