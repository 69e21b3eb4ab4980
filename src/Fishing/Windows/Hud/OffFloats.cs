namespace Tesmira.Fishing;

/// <summary>
/// Keeps a hint or a face off the floats, off where their signs jump up, off the words over the water, off the bet, and off its like. It leaves its usual
/// place only for those, and returns when they are gone.
/// </summary>
public sealed class OffFloats : Component
{
    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(0.15);

    /// <summary>Whether it only moves up and down: in the middle of the water, a button would be in the way of the finger.</summary>
    [Authored]
    private readonly bool _staysAtRightEdge;

    /// <summary>It is away during a cast. A hint that has gone to its place leaves when it returns.</summary>
    [Authored]
    private readonly SceneObject? _bet;

    private Vector2? _usual;

    public void MoveTo(Vector2 usual)
    {
        _usual = usual;
        Owner.Rect.Position = usual;
    }

    protected override void OnCreate() => _usual ??= Owner.Rect.Position;

    protected override void OnStart() => Observable.Interval(CheckInterval).Where(_ => Owner.ActiveInScene).Subscribe(_ => GiveWay()).AddTo(this);

    private void GiveWay()
    {
        var usual = _usual!.Value;
        var others = App.Scene.GetAll<OffFloats>().Where(other => other != this).Select(static other => other.Owner.Rect.OnScreen());
        List<Rect> taken = [.. SeenThings.FindWatched().Concat(others).Where(static spot => spot.Height > 0)];
        if (_bet != null && _bet.ActiveInScene)
            taken.Add(_bet.Rect.OnScreen());
        if (IsFreeAt(usual, taken))
        {
            Owner.Rect.Position = usual;
            return;
        }
        if (IsFreeAt(Owner.Rect.Position, taken))
            return;
        var things = SeenThings.FindAround(Owner);
        if (_staysAtRightEdge)
            things.Add(new SeenThing(FindWater(), SeenThings.Face));
        SeenThings.MakeRoom(Owner, usual, things);
    }

    private Rect FindWater()
    {
        var area = Owner.Rect.OnScreen();
        return new Rect(0, 0, area.X - area.Width / 2, App.Screen.Height);
    }

    private bool IsFreeAt(Vector2 place, List<Rect> taken)
    {
        var area = SeenThings.AreaAt(Owner, place);
        return !taken.Exists(spot => spot.Overlaps(area));
    }
}
