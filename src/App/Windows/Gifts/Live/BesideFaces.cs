namespace Tesmira.Features;

/// <summary>Keeps a text near its place in the template, where it covers no face, no comments, nothing to press and nothing that a game shows.</summary>
public sealed class BesideFaces : Component
{
    private const float Margin = 6;

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(0.5);

    private Vector2 _place;

    protected override void OnCreate() => _place = Owner.Rect.Position;

    protected override void OnEnable()
    {
        Owner.Rect.Position = _place;
        GiveWay();
    }

    protected override void OnStart() => Observable.Interval(CheckInterval).Where(_ => Owner.ActiveInScene).Subscribe(_ => GiveWay()).AddTo(this);

    /// <summary>People move all the time, so it stays wherever it covers nobody and nothing.</summary>
    private void GiveWay()
    {
        List<Rect> seen = [.. FacesOnScreen.Find(withHats: true), .. GameSigns.Find()];
        if (!seen.Exists(one => FreePlace.Overlap(one, Owner.Rect.OnScreen())))
            return;
        Owner.Rect.Position = _place;
        var controls = App.Scene.GetAll<Control>().Select(static control => control.Owner).Where(static control => control.UiLayerOf() != null);
        var comments = App.Scene.GetAll<ChatUiToolKitLayerView>().Select(static chat => chat.CommentsOnScreen).OfType<Rect>();
        List<Rect> taken =
        [
            .. seen,
            .. controls.Where(static control => control.IsInReach()).Select(static control => control.Rect.OnScreen()),
            .. comments,
        ];
        var box = Owner.Rect.OnScreen();
        var shift = FreePlace.FindShift(box, taken, new Rect(0, 0, App.Screen.Width, App.Screen.Height), Margin) ?? Vector2.Zero;
        Owner.Rect.Position = _place + Owner.Rect.FromScreen(box.Min + shift) - Owner.Rect.FromScreen(box.Min);
    }
}
