/// <summary>
/// Checks how App.Input hands on events that arrive between frames. Touches and held keys are
/// states read once per frame, so quick changes are spread over several frames; Keys and Typed are
/// streams that deliver a whole series in order within one frame. The tests queue events, run
/// frames and compare what became visible.
/// </summary>
public class InputTests
{
    [Fact]
    public void A_press_or_key_that_ends_within_a_frame_is_still_visible_in_one_frame()
    {
        using var app = TestApp.Start();
        App.Input.PointerDown(0, new(1, 1));
        App.Input.PointerMove(0, new(2, 2));
        App.Input.PointerUp(0, new(3, 3));
        App.Input.PointerDown(0, new(4, 4));
        App.Input.KeyDown(Key.Escape);
        App.Input.KeyUp(Key.Escape);

        var phases = new List<(TouchPhase, float, float)>();
        var held = new List<bool>();
        for (var frame = 0; frame < 4; frame++)
        {
            app.Frames();
            phases.AddRange(App.Input.Touches.Select(touch => (touch.Phase, touch.Previous.X, touch.Position.X)));
            held.Add(App.Input.IsHeld(Key.Escape));
        }
        // The first press takes frame 1 and its end frame 2, with the move to 2 merged into the
        // end at 3; the next press takes frame 3. Escape went down after that second press, so it
        // is held in frame 3 and released in frame 4.
        Assert.Equal([(TouchPhase.Began, 1, 1), (TouchPhase.Ended, 1, 3), (TouchPhase.Began, 4, 4), (TouchPhase.Stationary, 4, 4)], phases);
        Assert.Equal([false, false, true, false], held);
    }

    /// <summary>In a slow window, a hand taps faster than the frames can take.</summary>
    [Fact]
    public void Each_of_many_quick_taps_counts_and_a_click_after_them_acts_soon()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var taps = Elements.Count(Elements.Target("Sea", canvas, 0, 0, 100, 100), PointerAction.Click);
        var clicks = Elements.Count(Elements.Target("Button", canvas, 100, 0, 100, 100), PointerAction.Click);
        app.Frames();
        for (var tap = 0; tap < 1000; tap++)
            Tap(50, tap == 0 ? PressRepeat.None : PressRepeat.Double);
        Tap(150, PressRepeat.None);
        app.Seconds(1);
        // In the first second, at most 100 taps get through. The backlog of at least 900 must then
        // clear within the next second, and the click on the button waits behind it, so the order
        // is kept.
        Assert.InRange(taps(), 10, 100);
        Assert.Equal(0, clicks());
        app.Seconds(1);
        Assert.Equal(1000, taps());
        Assert.Equal(1, clicks());

        static void Tap(float x, PressRepeat repeat)
        {
            App.Input.PointerDown(Input.Mouse, new(x, 50), repeat);
            App.Input.PointerUp(Input.Mouse, new(x, 50));
        }
    }

    [Fact]
    public void All_letters_typed_within_a_frame_arrive_in_the_next_one()
    {
        using var app = TestApp.Start();
        var events = new List<string>();
        App.Input.Keys.Subscribe(press => events.Add($"{press.Modifiers} {press.Key}"));
        App.Input.Typed.Subscribe(events.Add);

        foreach (var letter in "ab")
        {
            App.Input.KeyDown(Key.Shift);
            App.Input.KeyDown(Key.A);
            App.Input.Type(letter.ToString());
            App.Input.KeyUp(Key.A);
            App.Input.KeyUp(Key.Shift);
            App.Input.KeyDown(Key.Right);
            App.Input.KeyUp(Key.Right);
        }
        app.Frames();
        // Key releases are not reported but do change the modifiers: Right comes after Shift was
        // let go and shows None.
        Assert.Equal(["Shift Shift", "Shift A", "a", "None Right", "Shift Shift", "Shift A", "b", "None Right"], events);
    }

    [Fact]
    public void Keys_and_text_keep_their_order_and_an_input_methods_keys_are_not_reported()
    {
        using var app = TestApp.Start();
        var events = new List<string>();
        App.Input.Keys.Subscribe(press => events.Add($"{press.Modifiers} {press.Key}"));
        App.Input.Typed.Subscribe(events.Add);

        App.Input.Type("a");
        App.Input.KeyDown(Key.Shift);
        App.Input.KeyDown(Key.Left);
        App.Input.Compose("か");
        App.Input.KeyDown(Key.Enter); // chooses a word
        app.Frames();
        Assert.Equal("か", App.Input.Composition);
        App.Input.Type("蚊");
        App.Input.KeyDown(Key.Enter);
        app.Frames();

        // The first Enter fell within the composition and is missing. Typing the word ends the
        // composition, so the second Enter counts; it carries Shift, which was never released.
        Assert.Equal(["a", "Shift Shift", "Shift Left", "蚊", "Shift Enter"], events);
        Assert.Equal("", App.Input.Composition);
    }
}
