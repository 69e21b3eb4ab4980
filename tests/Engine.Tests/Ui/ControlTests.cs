/// <summary>
/// Checks how buttons, toggles, sliders and joysticks answer to touches, keys and calls from code,
/// and what they leave to the elements behind them or to the scene. The controls are built with
/// Elements and driven through TestApp and App.Input. Input is handled as frames run, so states
/// that depend on it are read after them. Events are gathered in lists and counters, which also
/// show when a control reports nothing.
/// </summary>
public class ControlTests
{
    [Fact]
    public void A_button_that_cannot_interact_still_blocks_touches()
    {
        using var app = TestApp.Start();
        var panel = Elements.Target("Panel", Elements.Canvas(), 0, 0, 300, 300);
        // The panel is the button's parent and counts the clicks that the button lets through.
        var behind = Elements.Count(panel, PointerAction.Click);
        var button = Elements.Target("Button", panel, 0, 0, 100, 100).Add<Button>();
        var clicks = 0;
        button.Clicked.Subscribe(_ => clicks++);
        var visual = button.Owner.Require<HitArea>();

        app.Tap("Button");
        Assert.Equal((1, 0), (clicks, behind()));

        var group = panel.Add<CanvasGroup>();
        group.Interactable = false;
        // A group that is not interactive stops the button and tints it, but the button still
        // takes the tap: neither counter moves.
        Assert.True(!button.CanInteract && visual.Tint != Color.White);
        app.Tap("Button");
        Assert.Equal((1, 0), (clicks, behind()));
        group.Interactable = true;
        Assert.True(button.CanInteract && visual.Tint == Color.White);

        // A disabled button no longer handles clicks at all. Its HitArea is still there, but the
        // click now goes up to the panel.
        button.Enabled = false;
        app.Tap("Button");
        Assert.Equal((1, 1), (clicks, behind()));
    }

    [Fact]
    public void Code_can_click_a_button()
    {
        using var app = TestApp.Start();
        var button = Elements.Target("Button", Elements.Canvas(), 0, 0, 100, 100).Add<Button>();
        var clicks = 0;
        button.Clicked.Subscribe(_ => clicks++);
        // Send tells whether something handled the event. A button handles clicks but no drags,
        // and the position does not matter to it.
        Assert.True(App.Ui.Send(button.Owner, new PointerEvent(PointerAction.Click, default)));
        Assert.False(App.Ui.Send(button.Owner, new PointerEvent(PointerAction.Drag, default)));
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_group_keeps_one_toggle_on()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var group = canvas.Add<ToggleGroup>();
        var toggles = Enumerable
            .Range(0, 3)
            .Select(i =>
            {
                var toggle = Elements.Target($"Toggle{i}", canvas, i * 100, 0, 90, 90).Add<Toggle>();
                toggle.Check = Elements.Target("Check", toggle.Owner, 0, 0, 9, 9).Require<HitArea>();
                toggle.Group = group;
                return toggle;
            })
            .ToArray();
        app.Frames();
        // A toggle counts as on only if its check mark shows as well, so a mark that does not
        // follow the state is noticed.
        string Shown() => string.Concat(toggles.Select(toggle => toggle.IsOn && toggle.Check!.Enabled ? '1' : '0'));
        var events = new List<bool>();
        toggles[0].Changed.Subscribe(events.Add);

        app.Tap("Toggle0");
        // The second tap must not switch the toggle off, since the group does not allow none yet.
        app.Tap("Toggle0");
        Assert.Equal("100", Shown());
        app.Tap("Toggle2");
        Assert.Equal(("001", toggles[2]), (Shown(), group.Selected!));
        // The first false is the state at the time of subscribing, true comes from the first tap,
        // and the last false from Toggle2 taking over. The second tap on Toggle0 adds nothing.
        Assert.Equal([false, true, false], events);

        toggles[0].SetWithoutNotice(true);
        // Setting without notice still switches the others of the group off; only the event is
        // missing.
        Assert.Equal(("100", 3), (Shown(), events.Count));
        group.AllowNone = true;
        app.Tap("Toggle0");
        Assert.Equal("000", Shown());
        Assert.Null(group.Selected);
    }

    [Fact]
    public void A_slider_follows_the_finger_between_its_ends()
    {
        using var app = TestApp.Start();
        var slider = Elements.Target("Slider", Elements.Canvas(), 100, 0, 200, 20).Add<Slider>();
        slider.Handle = Elements.Target("Handle", slider.Owner, 0, 0, 20, 20);
        slider.FillRect = Elements.Box("Fill", slider.Owner, 0, 0, 7, 20);
        var events = new List<float>();
        slider.Changed.Subscribe(events.Add);

        slider.Min = -100;
        slider.Max = 100;
        slider.WholeNumbers = true;
        slider.Value = 0;
        Assert.Equal([0], events);
        // Zero is halfway between -100 and 100, so the fill covers half of the slider's 200
        // pixels, whatever width it had before.
        Assert.Equal(100, slider.FillRect.Rect.Area.Width);

        // The slider begins at 100 and is 200 wide: (250 - 100) / 200 = 0.75, and -100 + 0.75 *
        // 200 = 50.
        app.Tap(new Vector2(250, 10));
        Assert.Equal(50, slider.Value);
        // Taken hold of beside its middle, the handle does not jump.
        app.Drag(new(255, 10), new(175, 10));
        // The handle's middle was at 250 and the finger took it 5 further right. That distance is
        // kept, so the handle ends at 170, which is 0.35 of the way, or -30.
        Assert.Equal(-30, slider.Value);
        app.Drag(new(175, 10), new(900, 10));
        Assert.Equal((100, 1), (slider.Value, slider.Fraction));

        events.Clear();
        slider.SetWithoutNotice(-20);
        // The new upper end lies below the value of -20, so the value is moved to -50 and
        // reported, unlike the silent change before.
        slider.Max = -50;
        Assert.Equal([-50], events);
    }

    [Fact]
    public void Keys_move_a_joystick_unless_somebody_types()
    {
        using var app = TestApp.Start();
        var stick = Elements.Target("Stick", Elements.Canvas(), 0, 0, 100, 100).Add<Joystick>();
        App.Input.KeyDown(Key.W);
        App.Input.KeyDown(Key.Left);
        app.Frames(2);
        // Two keys at once give a direction of length 1, so moving diagonally is not faster.
        Assert.Equal(Vector2.Normalize(new Vector2(-1, 1)), stick.Direction);

        // With Control held, letters belong to shortcuts and W no longer steers, while the arrow
        // still does.
        App.Input.KeyDown(Key.Control);
        app.Frames();
        Assert.Equal(-Vector2.UnitX, stick.Direction);

        App.Input.KeyUp(Key.Control);
        // A focused control that takes no text must not stop the keys from steering.
        var toggle = Elements.Target("Toggle", stick.Owner.Parent!, 200, 0, 10, 10).Add<Toggle>();
        App.Ui.Focus = toggle.Owner;
        app.Frames();
        Assert.NotEqual(Vector2.Zero, stick.Direction);

        var field = Elements.Target("Field", stick.Owner.Parent!, 100, 0, 10, 10).Add<InputField>();
        field.Label = Elements.Box("Label", field.Owner, 0, 0, 10, 10).Add<PlainText>();
        App.Ui.Focus = field.Owner;
        app.Frames();
        Assert.Equal(-Vector2.UnitX, stick.Direction); // the arrow has nothing to do in an empty text

        // With a letter in the field the arrow has a caret to move, so both keys now belong to the
        // field.
        field.Text = "A";
        app.Frames();
        Assert.Equal(Vector2.Zero, stick.Direction);
    }

    [Fact]
    public void Keys_steer_behind_a_question_but_press_nothing_there()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var stick = Elements.Target("Stick", canvas, 0, 0, 100, 100).Add<Joystick>();
        var covered = Elements.Target("Covered", canvas, 200, 0, 10, 10).Add<Button>();
        App.Ui.Focus = covered.Owner;
        var clicks = 0;
        covered.Clicked.Subscribe(_ => clicks++);
        // The question covers the whole canvas and has no control of its own. BlocksKeys is what
        // lets the joystick go on.
        Elements.Target("Question", Elements.Canvas("Front", order: 1), 0, 0, 400, 400).Add<CanvasGroup>().BlocksKeys = false;

        app.Press(Key.Enter);
        app.Press(Key.Tab);
        // Enter does not reach the covered button, and Tab finds nothing in front to go to, so the
        // focus is cleared.
        Assert.Equal((0, null), (clicks, App.Ui.Focus));

        App.Input.KeyDown(Key.W);
        app.Frames(2);
        Assert.Equal(Vector2.UnitY, stick.Direction);
    }

    [Fact]
    public void A_joystick_points_and_returns()
    {
        using var app = TestApp.Start();
        var stick = Elements.Target("Stick", Elements.Canvas(), 0, 0, 100, 100).Add<Joystick>();
        stick.Handle = new SceneObject("Handle", stick.Owner);
        app.Frames();
        App.Input.PointerDown(1, new(50, 75));
        app.Frames();
        // The finger is 25 above the middle of a stick with a radius of 50, which makes half of
        // the full direction.
        Assert.Equal((new Vector2(0, 0.5f), new Vector2(0, 25)), (stick.Direction, stick.Handle.Rect.Position));
        App.Input.PointerMove(1, new(350, 50));
        app.Frames(2);
        // The finger is 300 away from the middle, but the direction does not get longer than 1.
        Assert.Equal(Vector2.UnitX, stick.Direction);
        // The finger is still down. Switching the stick off has to let go of it, or the last
        // direction would stay.
        stick.Owner.Active = false;
        Assert.Equal((Vector2.Zero, Vector2.Zero), (stick.Direction, stick.Handle.Rect.Position));
    }

    [Fact]
    public void A_joystick_that_needs_a_drag_leaves_taps_and_the_wheel_to_the_scene()
    {
        using var app = TestApp.Start();
        var stick = Elements.Target("Stick", Elements.Canvas(), 0, 0, 100, 100).Add<Joystick>();
        stick.NeedsDrag = true;
        var scene = new SceneObject("Scene");
        var events = new List<string>();
        scene.Add<TapGesture>().Tapped.Subscribe(point => events.Add($"tap {point.X}"));
        scene.Add<TransformGesture>().Moved.Subscribe(_ => events.Add("turn"));
        app.Frames();

        App.Input.PointerDown(Input.Mouse, new(50, 75));
        app.Frames();
        // The press alone must not steer, because it may still become a tap for the scene.
        Assert.Equal(Vector2.Zero, stick.Direction);
        App.Input.PointerUp(Input.Mouse, new(50, 75));
        app.Frames(2);
        Assert.Equal(["tap 50"], events);

        App.Input.PointerDown(Input.Mouse, new(50, 50));
        app.Frames();
        App.Input.PointerMove(Input.Mouse, new(50, 100));
        app.Frames(2);
        // The move of 50 makes the press a drag, which the stick takes over. It goes straight to
        // the full direction.
        Assert.Equal(Vector2.UnitY, stick.Direction);
        App.Input.PointerUp(Input.Mouse, new(50, 50));
        app.Frames(2);
        Assert.Equal(Vector2.Zero, stick.Direction);
        // Once the stick has the drag, the scene hears of neither a tap nor a turn.
        Assert.Equal(["tap 50"], events);

        // The gestures are ready for the next finger.
        app.Tap(new Vector2(300, 300));
        // The wheel turns above the stick, which leaves it to the TransformGesture of the scene.
        App.Input.Wheel(new(50, 50), new(0, 1));
        app.Frames();
        Assert.Equal(["tap 50", "tap 300", "turn"], events);
    }
}
