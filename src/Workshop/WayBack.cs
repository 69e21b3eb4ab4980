namespace Tesmira.Workshop;

/// <summary>Notes what the user taps in a piece, and taps it again when a save has opened the piece anew, so that the same screen shows.</summary>
internal sealed class WayBack
{
    /// <summary>How long to wait for a control, which the save may have removed.</summary>
    private const float PatienceSeconds = 2;

    /// <summary>A finger that moves farther, in render pixels, drags.</summary>
    private const float MaxTremble = 16;

    private readonly List<Tap> _taps = [];
    private Tap? _pressed;

    public WayBack(Component owner)
    {
        App.Frame.Each(Stage.Update).Where(_ => IsNoting).Subscribe(_ => NoteTaps()).AddTo(owner);
        App.Input.Keys.Where(press => IsNoting && press.Key == Key.Escape).Subscribe(_ => _taps.Add(Tap.Escape)).AddTo(owner);
    }

    /// <summary>False while the program taps by itself.</summary>
    public bool IsNoting { get; set; }

    public void Forget() => _taps.Clear();

    /// <summary>Goes as far as the controls still are where they were.</summary>
    public async Task GoAsync(CancellationToken cancel)
    {
        for (var i = 0; i < _taps.Count; i++)
            if (!await TryAsync(_taps[i], cancel))
                _taps.RemoveRange(i, _taps.Count - i);
    }

    private static async Task<bool> TryAsync(Tap tap, CancellationToken cancel)
    {
        if (tap == Tap.Escape)
        {
            using var program = new IdleDetector();
            await program.WaitAsync();
            cancel.ThrowIfCancellationRequested();
            await AppDriver.PressAsync(Key.Escape);
            return true;
        }
        if (!await App.Frame.Until(() => Tap.At(tap.Point) == tap, PatienceSeconds, cancel))
            return false;
        await AppDriver.SettleAsync(tap.Control);
        cancel.ThrowIfCancellationRequested();
        await AppDriver.TapAsync(tap.Point);
        return true;
    }

    private void NoteTaps()
    {
        foreach (var touch in App.Input.Touches)
            if (touch.Phase == TouchPhase.Began)
                _pressed = Tap.At(touch.Position);
            else if (touch.Phase == TouchPhase.Ended && _pressed is { } tap && Vector2.Distance(touch.Position, tap.Point) < MaxTremble)
                _taps.Add(tap);
    }

    /// <param name="Text">Tells the rows of a list apart, which have the same name.</param>
    private sealed record Tap(string Control, string Text, Vector2 Point)
    {
        public static Tap Escape { get; } = new("", "", default);

        /// <summary>A tap on the control at this point, or null when there is none or it belongs to the workshop.</summary>
        public static Tap? At(Vector2 point)
        {
            var hits = new List<SceneObject>();
            App.Ui.Hit(point, hits);
            if (hits is not [var hit, ..] || hit.GetAbove<Control>()?.Owner is not { } control || control.IsBelow(App.Screen.Side!.Owner))
                return null;
            return new Tap(control.Name, control.GetBelow<TextGraphic>()?.Text ?? "", point);
        }
    }
}
