namespace Tesmira.Fishing;

/// <summary>
/// Hides its object while a panel of the live, such as that of the gifts, lies over the middle of a certain part: half a card says nothing.
/// </summary>
public sealed class MakesWay : Component
{
    private const float SecondsBetweenLooks = 0.2f;

    private readonly List<SceneObject> _hits = [];

    [Authored]
    private readonly SceneObject _part;

    protected override void OnCreate()
    {
        Observable
            .Interval(TimeSpan.FromSeconds(SecondsBetweenLooks))
            .Select(_ => IsCovered())
            .Prepend(false)
            .Pairwise()
            // A screen that opens shows itself when it is ready, even under a panel.
            .Where(static look => look.Previous || look.Current)
            .Subscribe(look => Show(!look.Current))
            .AddTo(this);
    }

    private void Show(bool isShown)
    {
        var group = Owner.Require<CanvasGroup>();
        group.Alpha = isShown ? 1 : 0;
        group.TakesTouches = isShown;
    }

    private bool IsCovered()
    {
        if (!_part.ActiveInScene)
            return false;
        _hits.Clear();
        App.Ui.Hit(_part.Rect.OnScreen().Center, _hits);
        return _hits.Count > 0 && _hits[0].UiLayerOf() is UiLayer.Panel or UiLayer.Host;
    }
}
