/// <summary>
/// Checks tap, long press and two-finger gestures by feeding pointer events into App.Input and
/// running frames. Each gesture component sits on a scene object and reports through streams, whose
/// values the tests record and compare. Input is taken up when frames run, so the number of frames
/// between events is part of each test.
/// </summary>
public class GestureTests
{
    [Fact]
    public void One_finger_taps_or_presses_long_but_not_on_an_element()
    {
        using var app = TestApp.Start();
        // Covers x and y from 0 to 100, so the tap at 50, 50 hits the panel and must not reach the
        // gestures.
        Elements.Target("Panel", Elements.Canvas(), 0, 0, 100, 100);
        var world = new SceneObject("World");
        var events = new List<string>();
        world.Add<TapGesture>().Tapped.Subscribe(place => events.Add($"tap {place.X}"));
        world.Add<LongPressGesture>().Pressed.Subscribe(place => events.Add($"long {place.X}"));
        app.Frames();

        app.Tap(new Vector2(50, 50));
        app.Tap(new Vector2(300, 300));
        // Two pixels in a second still count as holding still; the 200 pixels of the next drag are
        // too many and give neither event.
        app.Drag(new(300, 300), new(300, 302), seconds: 1);
        app.Drag(new(300, 300), new(300, 500), seconds: 1);
        Assert.Equal(["tap 300", "long 300"], events);

        // Two fingers are neither.
        events.Clear();
        App.Input.PointerDown(1, new(300, 300));
        App.Input.PointerDown(2, new(400, 300));
        app.Frames(2);
        App.Input.PointerUp(1, new(300, 300));
        App.Input.PointerUp(2, new(400, 300));
        app.Frames(3);
        Assert.Empty(events);
    }

    [Fact]
    public void A_long_press_is_followed_until_it_ends_or_another_finger_comes()
    {
        using var app = TestApp.Start();
        var gesture = new SceneObject("World").Add<LongPressGesture>();
        var events = new List<(float, TouchPhase)>();
        gesture.Held.Subscribe(touch => events.Add((touch.Position.X, touch.Phase)));
        app.Frames();

        Press();
        App.Input.PointerUp(1, new(500, 300));
        app.Frames(2);
        Assert.Equal([(500, TouchPhase.Moved), (500, TouchPhase.Ended)], events);

        events.Clear();
        Press();
        App.Input.PointerDown(2, new(400, 300));
        app.Frames(2);
        // The second finger brings Cancelled only after one more Stationary report. The move by
        // 200 pixels ends nothing, as the press has been recognised already.
        Assert.Equal([(500, TouchPhase.Moved), (500, TouchPhase.Stationary), (500, TouchPhase.Cancelled)], events);

        void Press()
        {
            App.Input.PointerDown(1, new(300, 300));
            // Just long enough for the press to count. What was reported while holding is then
            // cleared, so the lists start with the move.
            app.Seconds(0.81f);
            events.Clear();
            App.Input.PointerMove(1, new(500, 300));
            app.Frames();
        }
    }

    [Fact]
    public void A_simulated_drag_is_never_a_long_press()
    {
        using var app = TestApp.Start();
        var gesture = new SceneObject("World").Add<LongPressGesture>();
        // A finger that rested even this long at the start of the 0.3 s drag would count as a long
        // press.
        gesture.Seconds = 0.01f;
        var pressed = false;
        gesture.Pressed.Subscribe(_ => pressed = true);
        app.Frames();
        app.Finish(AppDriver.DragAsync(new(300, 300), new(400, 300), 0.3f));
        Assert.False(pressed);
    }

    [Fact]
    public void Two_fingers_move_and_scale_and_rotate()
    {
        using var app = TestApp.Start();
        var gesture = new SceneObject("World").Add<TransformGesture>();
        var steps = new List<TransformStep>();
        var events = new List<string>();
        gesture.Began.Subscribe(_ => events.Add("began"));
        gesture.Moved.Subscribe(steps.Add);
        gesture.Ended.Subscribe(_ => events.Add("ended"));
        app.Frames();

        App.Input.PointerDown(1, new(100, 100));
        app.Frames();
        App.Input.PointerMove(1, new(110, 100));
        app.Frames();
        Assert.Equal(new TransformStep(1, new(110, 100), new(10, 0), 1, 0), steps[^1]);

        // A second finger makes no jump.
        App.Input.PointerDown(2, new(210, 100));
        app.Frames();
        // Still the one step of the first finger: the centre goes from x 110 to 160 when the
        // second lands, but that is not reported as movement.
        Assert.Single(steps);
        App.Input.PointerMove(1, new(160, 0));
        App.Input.PointerMove(2, new(160, 200));
        app.Frames();
        var step = steps[^1];
        // The fingers go from 100 to 200 pixels apart, so the scale is 2, and the line between
        // them turns from horizontal to vertical, by 90 degrees.
        Assert.Equal((2, new Vector2(160, 100), 2f), (step.TouchCount, step.Center, step.Scale));
        Assert.Equal(90, step.Angle, 0.01f);
        Assert.Equal((2, "began"), (gesture.TouchCount, string.Join(' ', events)));

        App.Input.PointerUp(1, new(160, 0));
        App.Input.PointerUp(2, new(160, 200));
        app.Frames(2);
        Assert.Equal(["began", "ended"], events);

        App.Input.Wheel(new(50, 50), new(0, 1));
        app.Frames();
        // The wheel counts as two touches that scale by 1.1 about the pointer.
        Assert.Equal(new TransformStep(2, new(50, 50), default, 1.1f, 0), steps[^1]);
    }
}
