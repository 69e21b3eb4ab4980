namespace Tesmira.Core;

/// <summary>
/// Hides its object while a panel, such as that of the gifts, lies over the middle of it: half a card says nothing, and half a button looks broken.
/// </summary>
public sealed class MakesWay : Component
{
    private const float SecondsBetweenLooks = 0.2f;

    private readonly List<SceneObject> _hits = [];

    /// <summary>The part whose middle counts, if not that of the whole object.</summary>
    [Authored]
    private readonly SceneObject? _part;

    /// <summary>Whether it also makes way for the menus of its own window.</summary>
    [Authored]
    private readonly bool _forMenus;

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
        var part = _part != null ? _part : Owner;
        if (!part.ActiveInScene)
            return false;
        _hits.Clear();
        App.Ui.Hit(part.Rect.OnScreen().Center, _hits);
        var front = _hits.Find(static hit => !App.Ui.IsGuard(hit));
        return (front != null && front.UiLayerOf() is UiLayer.Panel or UiLayer.Host) || (_forMenus && part.IsCovered(countsGuard: false));
    }
}
