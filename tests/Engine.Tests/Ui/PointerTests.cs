/// <summary>
/// Sends mouse and finger input to elements on canvases and checks who receives it: which element
/// is hit, which listener up the tree handles the event, and whether the touch is left to the
/// scene. A test calls App.Input or the Tap and Drag helpers, lets frames pass so that the
/// interface handles the input, and then reads counters, hits or touches. Several tests concern
/// presses that come too soon after something has appeared or gone: GuardFirstMoment covers a
/// window or a banner, and PressRepeat marks a press as following another one.
/// </summary>
public class PointerTests
{
    [Fact]
    public void A_click_respects_canvases_and_masks_and_groups_and_filters()
    {
        using var app = TestApp.Start();
        var back = Elements.Target("Back", Elements.Canvas("Behind"), 0, 0, 200, 200);
        var clicks = Elements.Count(back, PointerAction.Click);
        var front = Elements.Canvas("Front", order: 1);

        // Everything lies over the point, and each element lets it through for a reason of its own.
        var mask = Elements.Box("Mask", front, 0, 0, 50, 50);
        mask.Add<Mask>();
        Elements.Target("Masked", mask, 0, 0, 200, 200);
        var group = Elements.Target("Group", front, 0, 0, 200, 200);
        group.Add<CanvasGroup>().TakesTouches = false;
        Elements.Target("InGroup", group, 0, 0, 200, 200);
        Elements.Target("Filtered", front, 0, 0, 200, 200).Add<Refusing>();
        Elements.Target("Switched off", front, 0, 0, 200, 200).Require<HitArea>().HitTarget = false;
        Elements.Target("Inactive", front, 0, 0, 200, 200).Active = false;
        app.Frames();

        app.Tap(new Vector2(100, 100));
        Assert.Equal(1, clicks());

        // Now the group takes the point. Back lies on another canvas and is no parent of it, so
        // the click does not go on to Back, even though nobody listens in the group.
        group.Require<CanvasGroup>().TakesTouches = true;
        app.Tap(new Vector2(100, 100));
        Assert.Equal(1, clicks());
        var hits = new List<SceneObject>();
        App.Ui.Hit(new(100, 100), hits);
        // Hit goes on behind the first match and lists front to back, a child before its parent.
        Assert.Equal(["InGroup", "Group", "Back"], hits.Select(hit => hit.Name));
    }

    [Theory]
    [InlineData(0.3f)]
    [InlineData(0.75f)] // of somebody who walks by clicks
    [InlineData(1f)]
    public void A_surprise_is_guarded_from_repeated_taps_until_the_user_must_have_seen_it(float secondsBetween)
    {
        using var app = TestApp.Start();
        App.Ui.Camera = new SceneObject("Interface").Add<Camera>();
        var front = Elements.Canvas();
        front.Require<Canvas>().Place = CanvasPlace.Front;
        var clicks = Elements.Count(Elements.Target("Question", front, 0, 0, 200, 200), PointerAction.Click);
        // Lands beside Question, which ends at 200, so the guard begins for a user who is already
        // tapping.
        app.Tap(new Vector2(250, 250));
        App.Ui.GuardFirstMoment();
        // The weaker guard that comes second must not shorten the first.
        App.Ui.GuardFirstMoment(awaitsPause: false);
        // With 0.3 the taps up to 1.8 seconds are swallowed and the one at 2.1 counts; with 0.75
        // it is 1.5 and 2.25, with 1 it is 1 and 2. So the taps in between may not prolong the
        // guard for good, nor may a pause of a whole second end it early.
        for (var at = secondsBetween; at < 1.9f; at += secondsBetween)
        {
            app.Seconds(secondsBetween);
            app.Tap(new Vector2(100, 100));
        }
        Assert.Equal(0, clicks());

        app.Seconds(secondsBetween);
        app.Tap(new Vector2(100, 100));
        Assert.Equal(1, clicks());
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)] // something else has come at the same time
    public void Around_a_guarded_banner_taps_and_keys_work_at_once(bool isWindowGuarded, int expected)
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var beside = Elements.Count(Elements.Target("Shutter", canvas, 0, 0, 100, 100), PointerAction.Click);
        var banner = Elements.Target("Banner", canvas, 150, 150, 100, 100);
        var answers = Elements.Count(banner, PointerAction.Click);
        // This guard covers the banner's area alone, while the one without over covers the window.
        // Both may be in force at once, and then the tap beside the banner is lost too.
        App.Ui.GuardFirstMoment(awaitsPause: false, over: banner);
        if (isWindowGuarded)
            App.Ui.GuardFirstMoment(awaitsPause: false);
        app.Frames();
        app.Tap(new Vector2(50, 50));
        app.Tap(new Vector2(200, 200));
        Assert.Equal((expected, 0), (beside(), answers()));
        // A key has no place on the screen, so Space is held back only by the guard of the whole
        // window.
        app.Press(Key.Space);
        Assert.Equal(isWindowGuarded, App.Ui.TookKey);
        // The back key would close the banner, or what lies behind it.
        app.Press(Key.Escape);
        Assert.True(App.Ui.TookKey);

        // Without awaitsPause the guard runs out by itself: one second is enough although the taps
        // came just before.
        app.Seconds(1);
        app.Tap(new Vector2(200, 200));
        Assert.Equal(1, answers());
    }

    [Fact]
    public void A_late_tap_on_a_banner_that_was_destroyed_reaches_nothing_behind_it()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var clicks = Elements.Count(Elements.Target("Page", canvas, 0, 0, 300, 300), PointerAction.Click);
        var banner = Elements.Target("Banner", canvas, 150, 150, 100, 100);
        app.Frames();
        // The guard must remember the area, since the banner is gone when the tap comes. 200, 200
        // stays closed although Page lies there, and 50, 50, outside the banner, is open.
        App.Ui.GuardFirstMoment(awaitsPause: false, over: banner);
        banner.Destroy();
        app.Frames();
        app.Tap(new Vector2(200, 200));
        Assert.Equal(0, clicks());
        app.Tap(new Vector2(50, 50));
        Assert.Equal(1, clicks());
    }

    [Fact]
    public void What_the_user_opens_where_a_sheet_has_made_way_takes_taps_at_once()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        // The counter is not read, but its listener makes Opens something that takes clicks.
        Elements.Count(Elements.Target("Opens", canvas, 0, 0, 100, 100), PointerAction.Click);
        var sheet = Elements.Target("Sheet", canvas, 100, 100, 200, 200);
        var clicks = Elements.Count(sheet, PointerAction.Click);
        app.Tap(new Vector2(200, 200));
        App.Ui.GuardFirstMoment(over: sheet);
        app.Frames();
        app.Tap(new Vector2(200, 200));
        Assert.Equal(1, clicks());

        // A click of the user's own ends the guard: what opens after it is expected. Nothing
        // really opens here; the sheet itself shows that taps count again.
        app.Tap(new Vector2(50, 50));
        app.Frames();
        app.Tap(new Vector2(200, 200));
        Assert.Equal(2, clicks());
    }

    /// <summary>A double click that opens a page must not also press what the page shows there.</summary>
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void The_second_press_of_a_double_click_clicks_nothing_that_has_just_appeared(bool repeated, int expected)
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var page = Elements.Target("Page", canvas, 0, 0, 100, 100);
        var clicks = Elements.Count(page, PointerAction.Click);
        page.Active = false;
        var opens = Elements.Target("Opens", canvas, 0, 0, 100, 100);
        var presses = Elements.Count(opens, PointerAction.Click);
        app.Frames();

        Click(repeated: false);
        Click(repeated: true);
        Assert.Equal(2, presses());

        opens.Active = false;
        page.Active = true;
        app.Frames();
        // The page has just taken the place of Opens. A double press on it is swallowed once; the
        // one after it counts, so the total is expected + 1 in both cases.
        Click(repeated);
        Assert.Equal(expected, clicks());
        Click(repeated: true);
        Assert.Equal(expected + 1, clicks());

        void Click(bool repeated)
        {
            // Down and up arrive with no frame in between, and neither may be lost.
            App.Input.PointerDown(Input.Mouse, new(50, 50), repeated ? PressRepeat.Double : PressRepeat.None);
            App.Input.PointerUp(Input.Mouse, new(50, 50));
            app.Frames(3);
        }
    }

    [Theory]
    [InlineData(50, false, 1)]
    [InlineData(150, false, 0)] // beside the button
    [InlineData(50, true, 0)] // the button that has opened it
    public void A_click_beside_something_open_closes_it_and_reaches_the_button_behind(float x, bool isOpener, int expected)
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var button = Elements.Target("Button", canvas, 0, 0, 100, 100);
        var clicks = Elements.Count(button, PointerAction.Click);
        app.Frames();
        // Makes the button LastClicked. That must be read before Around exists, and the click
        // itself is taken off again through before.
        if (isOpener)
            app.Tap(new Vector2(x, 50));
        var opener = App.Ui.LastClicked;
        var before = clicks();
        var around = Elements.Target("Around", canvas, 0, 0, 200, 200);
        var closing = Elements.Count(around, PointerAction.Click);
        // Around lies on top and gets the press. PassOn closes it and hands the press to the
        // button behind only if there is one that is not the opener; otherwise Around stays and
        // receives the click itself, hence 1 - expected.
        around.On(PointerAction.Press).Subscribe(press => App.Ui.PassOn(press, () => around.Active = false, opener));
        app.Seconds(1);

        app.Tap(new Vector2(x, 50));
        Assert.Equal(expected == 1, !around.Active);
        Assert.Equal(expected, clicks() - before);
        Assert.Equal(1 - expected, closing());
    }

    [Fact]
    public void The_mouse_pointer_shows_what_a_press_would_do()
    {
        using var app = TestApp.Start(new AppOptions { WindowWidth = 700, WindowHeight = 100 });
        // The page has seven fields, each 100 wide, and the probe stands 20 into each: 20, 120 and
        // so on up to 620. The last field is bare page, which listens to clicks but still shows
        // the arrow.
        var page = Elements.Target("Page", Elements.Canvas(), 0, 0, 700, 100);
        Elements.Count(page, PointerAction.Click); // as what closes a menu
        Elements.Target("Button", page, 100, 0, 90, 90).Add<Button>();
        Elements.Target("Disabled", page, 200, 0, 90, 90).Add<Button>().Interactable = false;
        Elements.Count(Elements.Target("Picture", page, 300, 0, 90, 90), PointerAction.Click);
        Elements.Target("Field", page, 400, 0, 90, 90).Add<InputField>();
        var note = Elements.Target("Note", page, 500, 0, 90, 90);
        note.ShowPointer(PointerShape.Move);
        // Covers the probe at 520 and has no shape of its own, so Move must come from its parent.
        Elements.Target("Text", note, 0, 0, 40, 90);
        app.Frames();

        Assert.Equal(
            "Arrow Hand Arrow Hand Text Move Arrow",
            string.Join(
                ' ',
                Enumerable
                    .Range(0, 7)
                    .Select(index =>
                    {
                        App.Input.PointerMove(Input.Mouse, new(index * 100 + 20, 50));
                        app.Frames();
                        return App.Ui.Pointers.FindMouseShape();
                    })
            )
        );

        var around = Elements.Target("Around", page.Parent!, 0, 0, 700, 100);
        // Behind makes the element transparent for the shape: 410 lies in the field, so Text shows
        // through.
        around.ShowPointer(PointerShape.Behind);
        App.Input.PointerMove(Input.Mouse, new(410, 50));
        app.Frames();
        Assert.Equal(PointerShape.Text, App.Ui.Pointers.FindMouseShape());

        App.Ui.ScenePointer = PointerShape.Move;
        around.Active = false;
        page.Active = false;
        app.Seconds(0.3f);
        Assert.Equal(PointerShape.Move, App.Ui.Pointers.FindMouseShape());
    }

    [Fact]
    public void The_mouse_highlights_the_face_of_what_it_would_press_but_a_finger_does_not()
    {
        using var app = TestApp.Start();
        var page = Elements.Target("Page", Elements.Canvas(), 0, 0, 700, 100);
        var button = Elements.Target("Button", page, 0, 0, 90, 90).Add<Button>();
        // The pointer at 45, 45 is over both Face and Icon. Face must light up although Icon lies
        // in front.
        var face = Elements.Target("Face", button.Owner, 0, 3, 90, 87).Add<Image>();
        var icon = Elements.Target("Icon", button.Owner, 30, 30, 30, 30).Add<Image>();

        Assert.True(IsLit(Input.Mouse, 45, isInWindow: true));
        Assert.False(icon.IsHighlighted);
        Assert.False(IsLit(Input.Mouse, 45, isInWindow: false));
        Assert.False(IsLit(Input.Mouse, 300, isInWindow: true));
        button.Interactable = false;
        Assert.False(IsLit(Input.Mouse, 45, isInWindow: true));
        button.Interactable = true;
        Assert.True(IsLit(Input.Mouse, 45, isInWindow: true));
        // The mouse was last at 45 and would still light the face; the finger has to switch that
        // off.
        App.Input.PointerDown(1, new(45, 45));
        Assert.False(IsLit(1, 46, isInWindow: true));

        bool IsLit(int finger, float x, bool isInWindow)
        {
            App.Input.PointerMove(finger, new(x, 45));
            app.Frames();
            App.Ui.Pointers.HighlightUnderMouse(isInWindow);
            return face.IsHighlighted;
        }
    }

    [Fact]
    public void The_highlight_goes_to_the_face_that_a_toggle_shows_now_and_never_to_the_focus_ring()
    {
        using var app = TestApp.Start();
        var toggle = Elements.Target("Toggle", Elements.Canvas(), 20, 20, 90, 90).Add<Toggle>();
        var off = Elements.Target("Off", toggle.Owner, 0, 0, 90, 90).Add<Image>();
        var on = Elements.Target("On", toggle.Owner, 0, 0, 90, 90).Add<Image>();
        on.Owner.Active = false;

        // The toggle keeps the focus throughout, so the highlight has to pick the face while the
        // focus is marked too.
        App.Ui.Focus = toggle.Owner;
        App.Input.PointerMove(Input.Mouse, new(65, 65));
        Assert.Equal((true, false), FindHighlighted());
        // The mouse does not move between the two checks: the swap of faces alone must move the
        // highlight.
        off.Owner.Active = false;
        on.Owner.Active = true;
        Assert.Equal((false, true), FindHighlighted());

        (bool Off, bool On) FindHighlighted()
        {
            app.Frames();
            App.Ui.Pointers.HighlightUnderMouse(isInWindow: true);
            return (off.IsHighlighted, on.IsHighlighted);
        }
    }

    [Fact]
    public void A_click_for_the_scene_by_a_trembling_hand_is_no_tap()
    {
        using var app = TestApp.Start();
        var taps = 0;
        new SceneObject("Scene").Add<TapGesture>().Tapped.Subscribe(_ => taps++);
        var drag = new SceneDrag(App.Input);

        // Tries each distance from 1 pixel to twice the threshold, because a short way could pass
        // for a tap and a long one for a drag. Three frames after each round let the touch end
        // before the next press.
        for (var pixels = 1; pixels <= 2 * Gesture.DragThreshold; pixels++)
        {
            drag.Press(new(100, 100));
            drag.Move(new(100 + pixels, 100));
            App.Input.PointerMove(Input.Mouse, new(100 + pixels, 100));
            app.Frames();
            drag.End(new(100 + pixels, 100));
            app.Frames(3);
        }
        Assert.Equal(0, taps);
    }

    [Fact]
    public void A_drag_for_the_scene_leaves_the_interface_alone()
    {
        using var app = TestApp.Start();
        var button = Elements.Target("Button", Elements.Canvas(), 0, 0, 90, 90).Add<Button>();
        var clicks = 0;
        button.Clicked.Subscribe(_ => clicks++);

        // A drag that starts on the button gives no touch; at 300, beside it, it gives one.
        Assert.Equal(0, TouchesAfterDrag(45));
        Assert.Equal(1, TouchesAfterDrag(300));
        Assert.Equal(0, clicks);

        int TouchesAfterDrag(float x)
        {
            var drag = new SceneDrag(App.Input);
            drag.Press(new(x, 45));
            drag.Move(new(x + 2, 45));
            drag.Move(new(x + 20, 45));
            app.Frames();
            var touches = App.Input.Touches.Count;
            // Ends where it began, which would be a click if the button had received the press.
            drag.End(new(x, 45));
            app.Frames(3);
            return touches;
        }
    }

    [Fact]
    public void Two_quick_flicks_both_drag_although_the_first_has_brought_another_row()
    {
        using var app = TestApp.Start();
        var list = Elements.Target("List", Elements.Canvas(), 0, 0, 100, 100);
        var drags = Elements.Count(list, PointerAction.BeginDrag);
        var rows = new[] { Elements.Target("First", list, 0, 0, 100, 100), Elements.Target("Second", list, 0, 0, 100, 100) };
        foreach (var row in rows)
            Elements.Count(row, PointerAction.Click);

        // Hiding Second uncovers First, so the double press begins on a row that has just come
        // into view. The drag still counts since List, which handles it, was there all along; the
        // rows listen to clicks alone.
        Flick(repeated: false);
        rows[1].Active = false;
        Flick(repeated: true);
        Assert.Equal(2, drags());

        void Flick(bool repeated)
        {
            App.Input.PointerDown(Input.Mouse, new(50, 20), repeated ? PressRepeat.Double : PressRepeat.None);
            App.Input.PointerMove(Input.Mouse, new(50, 80));
            App.Input.PointerUp(Input.Mouse, new(50, 80));
            app.Frames(3);
        }
    }

    /// <summary>A hand that trembles must not move the slider that the first click has brought up.</summary>
    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void The_second_press_of_a_double_click_drags_nothing_that_has_just_appeared(bool repeated, int expected)
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var drags = Elements.Count(Elements.Target("Slider", canvas, 0, 0, 100, 100), PointerAction.BeginDrag);
        var opens = Elements.Target("Opens", canvas, 0, 0, 100, 100);
        Elements.Count(opens, PointerAction.Click);
        app.Tap(new Vector2(50, 50));
        // Slider lay hidden behind Opens and is uncovered here. It handles the drag itself, so
        // unlike a list around a new row it gets nothing from a double press.
        opens.Active = false;
        app.Frames();

        App.Input.PointerDown(Input.Mouse, new(50, 50), repeated ? PressRepeat.Double : PressRepeat.None);
        app.Frames();
        App.Input.PointerMove(Input.Mouse, new(80, 50));
        App.Input.PointerUp(Input.Mouse, new(80, 50));
        app.Frames(3);
        Assert.Equal(expected, drags());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_second_press_of_a_double_click_does_not_reach_the_scene_behind_a_removed_button(bool repeated)
    {
        using var app = TestApp.Start();
        var button = Elements.Target("Button", Elements.Canvas(), 0, 0, 100, 100);
        button.On(PointerAction.Click).Subscribe(_ => button.Active = false);
        app.Frames();
        app.Tap("Button");
        App.Input.PointerDown(Input.Mouse, new(50, 50), repeated ? PressRepeat.Double : PressRepeat.None);
        app.Frames();
        // There is nothing under the pointer any more. A double press is still kept by the
        // interface, so that the scene does not react; a fresh press goes to the scene.
        Assert.Equal(repeated, App.Input.Touches.Single().TakenByUi);
    }

    /// <summary>Whoever clicks a dialog's button again while it fades must hit nothing behind it. The next button at its place is meant.</summary>
    [Theory]
    [InlineData("Behind", true)]
    [InlineData("Below", true)] // hidden until then, on a lower layer
    [InlineData("Scene", true)]
    [InlineData("Next", false)]
    public void An_impatient_second_click_does_not_reach_what_lay_behind_a_button(string uncovered, bool expected)
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var behind = Elements.Target("Behind", canvas, 0, 0, 100, 100);
        var next = Elements.Target("Next", canvas, 0, 0, 100, 100);
        // Behind is there from the start, Below and Next appear with the answer. Below counts as
        // behind because it is on a lower layer, Next as the successor because it stands in the
        // same place on the same canvas.
        behind.Active = uncovered == "Behind";
        next.Active = false;
        var game = Elements.Canvas("Game");
        game.Require<Canvas>().Layer = UiLayer.Game;
        var below = Elements.Target("Below", game, 0, 0, 100, 100);
        below.Active = false;
        var clicks = 0;
        foreach (var button in new[] { behind, next, below })
            button.Add<Button>().Clicked.Subscribe(_ => clicks++);
        var answer = Elements.Target("Answer", canvas, 0, 0, 100, 100).Add<Button>();
        answer.Clicked.Subscribe(_ =>
        {
            answer.Owner.Active = false;
            next.Active = uncovered == "Next";
            below.Active = uncovered == "Below";
        });
        app.Frames();
        app.Tap("Answer");

        App.Input.PointerDown(Input.Mouse, new(50, 50), PressRepeat.Impatient);
        app.Frames();
        // True in all four cases: either Next takes the press or it is swallowed, and the scene
        // gets none of it.
        Assert.Equal(expected || uncovered == "Next", App.Input.Touches.Single().TakenByUi);
        App.Input.PointerUp(Input.Mouse, new(50, 50));
        app.Frames(3);
        Assert.Equal(expected ? 0 : 1, clicks);
    }

    [Fact]
    public void A_click_reaches_what_lay_behind_a_button_once_that_can_have_been_seen()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        var clicks = Elements.Count(Elements.Target("Behind", canvas, 0, 0, 100, 100), PointerAction.Click);
        var button = Elements.Target("Button", canvas, 0, 0, 100, 100).Add<Button>();
        button.Clicked.Subscribe(_ => button.Owner.Active = false);
        app.Tap("Button");
        // 45 frames are enough for Behind to count as seen, even for an impatient press. Asking
        // for the mouse shape in each of them must not prolong the wait.
        for (var frame = 0; frame < 45; frame++)
        {
            App.Ui.Pointers.FindMouseShape();
            app.Frames();
        }

        App.Input.PointerDown(Input.Mouse, new(50, 50), PressRepeat.Impatient);
        app.Frames();
        App.Input.PointerUp(Input.Mouse, new(50, 50));
        app.Frames();
        Assert.Equal(1, clicks());
    }

    [Fact]
    public void Canvases_inside_another_are_touched_by_the_layer_that_they_name()
    {
        using var app = TestApp.Start();
        var root = Elements.Canvas();
        // The order of creation differs from the order of layers, so that sorting by siblings
        // would fail: plain comes last, but names no layer and stays with the root, between Panel
        // and Game.
        foreach (var (name, layer) in new[] { ("high", UiLayer.Dialog), ("low", UiLayer.Game), ("middle", UiLayer.Panel) })
        {
            var canvas = Elements.Target(name, root, 0, 0, 100, 100).Add<Canvas>();
            canvas.Layer = layer;
        }
        Elements.Target("plain", root, 0, 0, 100, 100);
        app.Frames();

        var hits = new List<SceneObject>();
        App.Ui.Hit(new(50, 50), hits);
        Assert.Equal(["high", "middle", "plain", "low"], hits.Select(hit => hit.Name));
    }

    [Fact]
    public void The_nearest_listener_handles_an_event_and_others_can_observe_it()
    {
        using var app = TestApp.Start();
        var outer = Elements.Target("Outer", Elements.Canvas(), 0, 0, 200, 200);
        var inner = Elements.Target("Inner", outer, 0, 0, 100, 100);
        var label = Elements.Target("Label", inner, 0, 0, 100, 100);
        var events = new List<string>();
        foreach (var action in Enum.GetValues<PointerAction>())
        {
            outer.On(action).Subscribe(pointer => events.Add($"outer {pointer.Action}"));
            outer.Watch(action).Subscribe(pointer => events.Add($"seen {pointer.Action}"));
        }
        // Outer's handler gets Enter, Press and Release because nobody nearer listens to them.
        // Click stops at Inner, while Watch on Outer still sees it, and before the handler. Hit
        // names the element under the pointer, not the one that handles.
        inner.On(PointerAction.Click).Subscribe(click => events.Add($"inner {click.Action} on {click.Hit!.Name}"));

        app.Tap("Label");
        Assert.Equal(
            ["seen Enter", "outer Enter", "seen Press", "outer Press", "seen Release", "outer Release", "seen Click", "inner Click on Label"],
            events
        );

        // A subscription that does nothing still takes the event.
        events.Clear();
        // The using ends the subscription after one tap, and Inner gets clicks again.
        using (label.On(PointerAction.Click).Subscribe())
            app.Tap("Label");
        Assert.DoesNotContain("inner Click on Label", events);
        app.Tap("Label");
        Assert.Contains("inner Click on Label", events);
    }

    [Fact]
    public void A_drag_cancels_the_click_only_if_an_element_handles_the_drag()
    {
        using var app = TestApp.Start();
        var list = Elements.Target("List", Elements.Canvas(), 0, 0, 300, 300);
        var button = Elements.Target("Button", list, 0, 0, 200, 200);
        var clicks = Elements.Count(button, PointerAction.Click);

        // 40 pixels are a drag, but with no one to handle it the release within the button still
        // clicks.
        app.Drag(new(20, 20), new(60, 20));
        Assert.Equal(1, clicks());

        var drag = new List<PointerEvent>();
        foreach (var action in new[] { PointerAction.BeginDrag, PointerAction.Drag, PointerAction.EndDrag })
            list.On(action).Subscribe(drag.Add);
        // 6 pixels stay below the threshold, so the click counts and no drag event is sent.
        app.Drag(new(20, 20), new(26, 20));
        Assert.Equal((2, 0), (clicks(), drag.Count));
        app.Drag(new(20, 20), new(60, 20));
        Assert.Equal(2, clicks());
        Assert.Equal((PointerAction.BeginDrag, PointerAction.EndDrag), (drag[0].Action, drag[^1].Action));
        // The deltas add up to the whole way, 40, with the part before the threshold included.
        Assert.Equal(new Vector2(40, 0), drag.Aggregate(Vector2.Zero, (way, pointer) => way + pointer.Delta));
    }

    [Fact]
    public void A_touch_belongs_to_the_interface_or_to_the_world_until_it_ends()
    {
        using var app = TestApp.Start();
        Elements.Target("Panel", Elements.Canvas(), 0, 0, 100, 100);
        app.Frames();

        App.Input.PointerDown(1, new(50, 50));
        App.Input.PointerDown(2, new(300, 300));
        app.Frames();
        // The fingers change places, yet TakenByUi stays as it was decided on the press.
        App.Input.PointerMove(1, new(300, 300));
        App.Input.PointerMove(2, new(50, 50));
        app.Frames();
        Assert.Equal(
            [(1, true, TouchPhase.Moved), (2, false, TouchPhase.Moved)],
            App.Input.Touches.Select(touch => (touch.Id, touch.TakenByUi, touch.Phase))
        );
    }

    [Fact]
    public void A_cancelled_finger_ends_its_drag_and_never_clicks()
    {
        using var app = TestApp.Start();
        var panel = Elements.Target("Panel", Elements.Canvas(), 0, 0, 100, 100);
        var events = new List<PointerAction>();
        foreach (var action in Enum.GetValues<PointerAction>())
            panel.On(action).Subscribe(pointer => events.Add(pointer.Action));
        app.Frames();

        App.Input.PointerDown(1, new(50, 50));
        App.Input.PointerMove(1, new(80, 50));
        App.Input.PointerCancel(1);
        app.Frames(3);
        // The first two events belong to the touch going down and are skipped. Cancel comes
        // instead of Release and Click, and EndDrag still follows so that a drag is not left open.
        Assert.Equal([PointerAction.BeginDrag, PointerAction.Drag, PointerAction.Cancel, PointerAction.EndDrag, PointerAction.Leave], events[2..]);
        Assert.Empty(App.Input.Touches);
    }

    [Fact]
    public void An_element_hidden_during_a_drag_is_told_that_the_drag_has_ended()
    {
        using var app = TestApp.Start();
        var panel = Elements.Target("Panel", Elements.Canvas(), 0, 0, 100, 100);
        var begins = Elements.Count(panel, PointerAction.BeginDrag);
        var ends = Elements.Count(panel, PointerAction.EndDrag);
        app.Frames();

        App.Input.PointerDown(1, new(50, 50));
        App.Input.PointerMove(1, new(80, 50));
        // The drag must have begun before the panel is hidden; a hidden panel is no longer hit but
        // still needs EndDrag.
        app.Frames(2);
        panel.Active = false;
        App.Input.PointerMove(1, new(90, 50));
        App.Input.PointerUp(1, new(90, 50));
        app.Frames();
        Assert.Equal((1, 1), (begins(), ends()));
    }

    [Fact]
    public void A_long_press_counts_once_and_gives_no_click()
    {
        using var app = TestApp.Start();
        var panel = Elements.Target("Panel", Elements.Canvas(), 0, 0, 100, 100);
        var taps = new List<bool>();
        panel.OnTap(longPressSeconds: 0.8f).Subscribe(taps.Add);
        app.Tap("Panel");
        Assert.Equal([false], taps);

        App.Input.PointerDown(1, new(50, 50));
        // 0.9 seconds pass the limit of 0.8, so true arrives while the finger is still down, and
        // the release adds nothing.
        app.Seconds(0.9f);
        Assert.Equal([false, true], taps);
        App.Input.PointerUp(1, new(50, 50));
        app.Frames(2);
        Assert.Equal([false, true], taps);

        // A finger that wanders off means something else.
        app.Drag(new(50, 50), new(90, 50), seconds: 1);
        Assert.Equal([false, true, false], taps);
    }

    [Fact]
    public void A_fault_of_one_element_does_not_stop_the_input()
    {
        using var app = TestApp.Start();
        var canvas = Elements.Canvas();
        Elements.Target("Broken", canvas, 0, 0, 100, 100).Add<Broken>();
        var clicks = Elements.Count(Elements.Target("Whole", canvas, 200, 0, 100, 100), PointerAction.Click);
        app.Frames();
        App.Input.PointerDown(1, new(50, 50));
        app.Frames();
        App.Input.PointerMove(Input.Mouse, new(60, 50));
        app.Frames(2);
        app.ExpectError("broken"); // the press
        app.ExpectError("broken"); // the mouse
        // This finger went down on Broken, so lifting it over Whole is no click. The tap after it
        // is the one that counts.
        App.Input.PointerUp(1, new(250, 50));
        app.Frames();
        app.Tap(new Vector2(250, 50));
        Assert.Equal(1, clicks());
    }

    /// <summary>
    /// Throws for points left of 100, where its element lies, and accepts the rest, so taps on
    /// Whole at 250 meet no fault.
    /// </summary>
    private sealed class Broken : Component, IHitFilter
    {
        public bool Accepts(Vector2 screenPoint) => screenPoint.X >= 100 ? true : throw new InvalidOperationException("broken");
    }

    /// <summary>
    /// Turns each point down, so its element is not hit although it covers the tap.
    /// </summary>
    private sealed class Refusing : Component, IHitFilter
    {
        public bool Accepts(Vector2 screenPoint) => false;
    }
}
