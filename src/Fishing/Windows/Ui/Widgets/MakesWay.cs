namespace Tesmira.Fishing;

/// <summary>Hides its object while a panel of the live, such as that of the gifts, lies over its middle: half a card says nothing.</summary>
public sealed class MakesWay : Component
{
    private const float SecondsBetweenLooks = 0.2f;

    private readonly List<SceneObject> _hits = [];

    [Authored]
    private readonly SceneObject _panel;

    protected override void OnCreate()
    {
        Observable.Interval(TimeSpan.FromSeconds(SecondsBetweenLooks)).Subscribe(_ => Show(!IsCovered())).AddTo(this);
    }

    private void Show(bool isShown)
    {
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isShown ? 1 : 0;
        group.TakesTouches = isShown;
    }

    private bool IsCovered()
    {
        if (!_panel.ActiveInScene)
            return false;
        _hits.Clear();
        App.Ui.Hit(_panel.Rect.OnScreen().Center, _hits);
        return _hits.Count > 0 && _hits[0].UiLayerOf() is UiLayer.Panel or UiLayer.Host;
    }
}
