namespace Tesmira.Features;

/// <summary>Keeps a text near its place in the template, where it covers no face, no whiteboard and nothing that a game shows, and little else.</summary>
public sealed class BesideFaces : Component
{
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
        var area = Owner.Rect.OnScreen();
        List<Rect> kept = [.. FacesOnScreen.Find(withHats: true), .. GameSigns.Find(), .. WhiteBoardView.FindShown()];
        if (kept.Exists(one => one.Overlaps(area)))
            SeenThings.MakeRoom(Owner, _place, [.. SeenThings.FindAround(Owner), .. kept.Select(static one => new SeenThing(one, SeenThings.Face))]);
    }
}
