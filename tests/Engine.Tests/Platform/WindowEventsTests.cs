/*
 * Feeds hand-made SDL events to WindowEvents and checks what the app sees of them as touches, key
 * presses, clicks and text. Events are handled first and take effect when the app runs its next
 * frames, so a test can queue several to imitate a slow frame. Positions pass through the shared
 * Letterbox Fit, which turns window points into pixels of the picture. MousePresses holds the
 * times of real mouse presses, against which the clicks that SDL reports are judged. The last two
 * tests leave events aside and check how the picture follows the size of the window.
 */
using SDL;

public class WindowEventsTests
{
    /// <summary>A picture of 100 x 200 in a window of 200 x 200 has 50 empty points on each side.</summary>
    private static readonly Letterbox Fit = new(new Vector2(100, 200), new Vector2(200, 200));

    /// <summary>
    /// SDL gives finger positions as fractions of the window with y downwards, while the picture
    /// has y upwards. A finger at (0.25, 0) is at point 50, the picture's left edge, and at its
    /// top, so it becomes (0, 200).
    /// </summary>
    [Fact]
    public void Fingers_become_touches_in_pixels_of_the_picture()
    {
        using var app = TestApp.Start();
        var events = new WindowEvents(App.Input, App.Lifecycle, new MousePresses());

        // The system numbers fingers as it likes.
        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 700, 0.25f, 0), Fit);
        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 900, 0.75f, 1), Fit);
        // SDL also reports a touch as a mouse press. This one must be dropped, or a third touch
        // would appear beside the two fingers.
        events.Handle(Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, byTouch: true), Fit);
        app.Frames(1);
        Assert.Equal([(1, new Vector2(0, 200)), (2, new Vector2(100, 0))], App.Input.Touches.Select(touch => (touch.Id, touch.Position)));

        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 700, 0.25f, 0), Fit);
        app.Frames(2);
        // Finger 700 is gone, so its number 1 is free again for 701. A real mouse press gets the
        // number 0, apart from the fingers.
        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 701, 0.5f, 0.5f), Fit);
        events.Handle(Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, byTouch: false), Fit);
        app.Frames(1);
        Assert.Equal([2, 1, 0], App.Input.Touches.Select(touch => touch.Id));
    }

    /// <summary>
    /// The first tap removes the button, so nothing is left to catch the second. It still counts as
    /// taken by the UI if it follows soon and nearby: 150 milliseconds on the same spot do, 600 are
    /// too late, and x = 0.7 is 40 pixels away.
    /// </summary>
    [Theory]
    [InlineData(150, 0.5f, true)]
    [InlineData(600, 0.5f, false)]
    [InlineData(150, 0.7f, false)]
    public void The_second_tap_of_a_double_tap_does_not_reach_the_scene_behind_a_removed_button(ulong milliseconds, float x, bool expected)
    {
        using var app = TestApp.Start();
        var events = new WindowEvents(App.Input, App.Lifecycle, new MousePresses());
        var button = Elements.Target("Button", Elements.Canvas(), 0, 0, 100, 200);
        button.On(PointerAction.Click).Subscribe(_ => button.Active = false);
        app.Frames();

        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 1, 0.5f, 0.5f, 1000), Fit);
        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 1, 0.5f, 0.5f, 1050), Fit);
        // The click that hides the button has to be worked through before the second tap arrives.
        app.Frames(3);
        events.Handle(Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 2, x, 0.5f, 1000 + milliseconds), Fit);
        app.Frames(1);

        Assert.False(button.Active);
        Assert.Equal(expected, App.Input.Touches.Single().TakenByUi);
    }

    /// <summary>
    /// SDL no longer takes it for a double click when slow frames lie between. Either the system knows better, or nobody has seen anything of the
    /// first click by then.
    /// </summary>
    [Theory]
    [InlineData(0, 700, 50, 0)]
    [InlineData(10, 700, 50, 1)]
    [InlineData(10, 350, 50, 0)]
    [InlineData(0, 350, 70, 1)]
    public void The_second_click_of_a_double_click_presses_nothing_that_was_beneath(int framesBetween, ulong milliseconds, float x, int expected)
    {
        using var app = TestApp.Start();
        var mouse = new MousePresses();
        // Each entry pairs SDL's time in nanoseconds with the system's in milliseconds. SDL sees
        // the clicks 700 milliseconds apart in all cases, while the system may say 350. The second
        // click is dropped if the system's gap is short or hardly a frame has passed since the
        // first, but not if it lies 20 points away, as with x = 70.
        mouse.Add(1_000_000_000, 5000);
        mouse.Add(1_700_000_000, 5000 + milliseconds);
        var events = new WindowEvents(App.Input, App.Lifecycle, mouse);
        var canvas = Elements.Canvas();
        var clicks = Elements.Count(Elements.Target("Beneath", canvas, 0, 0, 100, 200), PointerAction.Click);
        var sheet = Elements.Target("Sheet", canvas, 0, 0, 100, 200);
        sheet.On(PointerAction.Click).Subscribe(_ => sheet.Active = false);
        app.Frames();

        Click(1000, 100);
        app.Frames(2 + framesBetween);
        Assert.False(sheet.Active);
        // x counts from the picture's left edge, which is at point 50 of the window. An x of 50
        // therefore repeats the place of the first click, at 100.
        Click(1700, 50 + x);
        app.Frames(3);
        Assert.Equal(expected, clicks());

        void Click(ulong milliseconds, float at)
        {
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, milliseconds, at), Fit);
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, milliseconds, at), Fit);
        }
    }

    /// <summary>Whoever clicks again because a sheet is slow to come must not close it with the area around it.</summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 1)] // the mouse has been elsewhere
    public void A_repeated_click_does_not_close_a_sheet_that_has_only_just_come(bool hasReturned, int expected)
    {
        using var app = TestApp.Start();
        var events = new WindowEvents(App.Input, App.Lifecycle, new MousePresses());
        var canvas = Elements.Canvas();
        Elements.Target("Opens", canvas, 0, 0, 100, 200).Add<Button>();
        var veil = Elements.Target("Veil", canvas, 0, 0, 100, 200);
        var closes = Elements.Count(veil, PointerAction.Click);
        veil.Active = false;
        app.Frames();

        // The clicks are 2100 milliseconds apart, too far for a double click. What makes the
        // second one a repeat is that the veil has only just come and the mouse has not moved
        // since.
        Click(1000);
        app.Seconds(2);
        veil.Active = true;
        app.Frames();
        if (hasReturned)
        {
            // Point 20 lies in the empty strip beside the picture. Leaving and coming back shows
            // that the next click is meant for what is there now.
            events.Handle(Move(20), Fit);
            events.Handle(Move(100), Fit);
        }
        Click(3100);
        app.Frames(3);
        Assert.Equal(expected, closes());

        void Click(ulong milliseconds)
        {
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, milliseconds, 100), Fit);
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, milliseconds, 100), Fit);
        }

        static SDL_Event Move(float x) =>
            new()
            {
                motion = new SDL_MouseMotionEvent { type = SDL_EventType.SDL_EVENT_MOUSE_MOTION, x = x },
            };
    }

    /// <summary>After a slow frame, two true clicks are read within less than a millisecond.</summary>
    [Theory]
    [InlineData(12, false, 1)]
    [InlineData(90, false, 1)]
    [InlineData(600, false, 2)]
    [InlineData(1, true, 2)]
    public void A_click_that_the_system_reports_twice_counts_once(ulong milliseconds, bool isPressedAgain, int expected)
    {
        using var app = TestApp.Start();
        var mouse = new MousePresses();
        // The system knows of one press here. A second report within 90 milliseconds is then an
        // echo, whereas after 600 it counts as a click of its own. If the system recorded the
        // second press too, even a gap of 1 millisecond is genuine.
        mouse.Add(1_000_000_000, 1000);
        if (isPressedAgain)
            mouse.Add((1000 + milliseconds) * 1_000_000, 1000 + milliseconds);
        var events = new WindowEvents(App.Input, App.Lifecycle, mouse);
        var presses = 0;
        foreach (var time in new[] { 1000UL, 1000 + milliseconds })
        {
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, time), Fit);
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, time), Fit);
        }
        // Both clicks were handled before the first frame, so the touches that begin are added up
        // over several frames, whichever frame they begin in.
        for (var frame = 0; frame < 8; frame++)
        {
            app.Frames(1);
            presses += App.Input.Touches.Count(static touch => touch.Phase == TouchPhase.Began);
        }
        Assert.Equal(expected, presses);
    }

    /// <summary>After a slow frame, everything comes at once, and SDL reports no text for a field that wasn't edited yet.</summary>
    [Fact]
    public void What_is_typed_after_a_click_goes_to_the_field_that_was_clicked()
    {
        using var app = TestApp.Start();
        var events = new WindowEvents(App.Input, App.Lifecycle, new MousePresses());
        var canvas = Elements.Canvas();
        var left = Field(0);
        var right = Field(50);
        app.Frames();

        // No field has been clicked yet, so this X must not turn up in either text.
        Key(SDL_Scancode.SDL_SCANCODE_X);
        Click(10, 1000);
        Key(SDL_Scancode.SDL_SCANCODE_A, SDL_Keymod.SDL_KMOD_LSHIFT);
        // A key held with Ctrl is a shortcut and must leave no letter in the field.
        Key(SDL_Scancode.SDL_SCANCODE_V, SDL_Keymod.SDL_KMOD_LCTRL);
        Key(SDL_Scancode.SDL_SCANCODE_PERIOD);
        // Only a millisecond after the first click, but 70 points away, so it is no echo and moves
        // the typing to the right field. There Backspace takes back the b, which leaves c.
        Click(80, 1001);
        Key(SDL_Scancode.SDL_SCANCODE_B);
        Key(SDL_Scancode.SDL_SCANCODE_BACKSPACE);
        Key(SDL_Scancode.SDL_SCANCODE_C);
        app.Frames(6);
        Assert.Equal(("A.", "c"), (left.Text, right.Text));

        // The two fields fill the halves of the picture, 0 to 50 and 50 to 100, so clicks at 10
        // and 80 hit one each.
        InputField Field(float x)
        {
            var owner = Elements.Target("Field", canvas, x, 0, x + 50, 200);
            var field = owner.Add<InputField>();
            field.Label = Elements.Box("Label", owner, x, 0, x + 50, 200).Add<PlainText>();
            return field;
        }

        void Click(float x, ulong milliseconds)
        {
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, milliseconds, 50 + x), Fit);
            events.Handle(Button(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, milliseconds, 50 + x), Fit);
        }

        void Key(SDL_Scancode code, SDL_Keymod modifiers = default)
        {
            // The key is looked up without modifiers and no text event is sent. The capital A can
            // therefore come only from the handler's own reading of mod.
            var press = new SDL_KeyboardEvent
            {
                type = SDL_EventType.SDL_EVENT_KEY_DOWN,
                scancode = code,
                key = SDL3.SDL_GetKeyFromScancode(code, default, false),
                mod = modifiers,
            };
            events.Handle(new SDL_Event { key = press }, Fit);
        }
    }

    /// <summary>
    /// On a French keyboard Z lies where others have W, and on a Dvorak keyboard the comma, for which the app has no name. That keyboard has S where
    /// others have no letter.
    /// </summary>
    [Theory]
    [InlineData(SDL_Scancode.SDL_SCANCODE_W, SDL_Keycode.SDLK_Z, Key.W, Key.Z)]
    [InlineData(SDL_Scancode.SDL_SCANCODE_W, SDL_Keycode.SDLK_COMMA, Key.W, null)]
    [InlineData(SDL_Scancode.SDL_SCANCODE_SEMICOLON, SDL_Keycode.SDLK_S, null, Key.S)]
    public void A_letter_is_held_by_its_place_and_pressed_by_its_print(SDL_Scancode place, SDL_Keycode printed, Key? held, Key? pressed)
    {
        using var app = TestApp.Start();
        var events = new WindowEvents(App.Input, App.Lifecycle, new MousePresses());
        var presses = new List<Key>();
        App.Input.Keys.Subscribe(press => presses.Add(press.Key));

        Report(SDL_EventType.SDL_EVENT_KEY_DOWN);
        app.Frames(2);
        // IsHeld follows the scancode, the place of the key, and the reported presses follow the
        // keycode, what is printed on it. Null in the data stands for nothing expected: a comma is
        // no Key, so it is held as W but presses nothing.
        Assert.Equal(held is { } one ? [one] : [], Enum.GetValues<Key>().Where(App.Input.IsHeld));
        Assert.Equal(pressed is { } key ? [key] : [], presses);

        // The release carries the same place and print, and afterwards no key at all may remain
        // held.
        Report(SDL_EventType.SDL_EVENT_KEY_UP);
        app.Frames(2);
        Assert.DoesNotContain(Enum.GetValues<Key>(), App.Input.IsHeld);

        void Report(SDL_EventType type)
        {
            var key = new SDL_KeyboardEvent
            {
                type = type,
                scancode = place,
                key = printed,
            };
            events.Handle(new SDL_Event { key = key }, Fit);
        }
    }

    /// <summary>
    /// One side of zero is enough for the size to be ignored. There is no aspect ratio to work with
    /// then, so all four values have to stay as they were.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(0, 400)]
    [InlineData(300, 0)]
    public void A_window_without_width_or_height_leaves_the_picture_as_it_was(int width, int height)
    {
        using var app = TestApp.Start(new AppOptions { AspectRatios = (0.5f, 2) });
        var before = (App.Screen.Width, App.Screen.Height, App.Screen.Largest, App.Screen.Fit);
        App.Screen.Follow(new Vector2(width, height));
        app.Frames();
        Assert.Equal(before, (App.Screen.Width, App.Screen.Height, App.Screen.Largest, App.Screen.Fit));
    }

    /// <summary>
    /// At 300 x 900 the ratio of 0.33 lies below the lower limit of 0.5, yet the picture still
    /// takes the whole window. The column is half the height, 400 of 800, but no wider than the
    /// picture: 300 instead of 450.
    /// </summary>
    [Theory]
    [InlineData(300, 900, 300)]
    [InlineData(1200, 800, 400)]
    public void The_picture_fills_a_window_that_was_made_narrow_or_wide(int width, int height, int column)
    {
        using var app = TestApp.Start(new AppOptions { AspectRatios = (0.5f, 2) });
        app.Resize(width, height);
        Assert.Equal((width, height, column), (App.Screen.Width, App.Screen.Height, App.Screen.ColumnWidth));
    }

    /// <summary>
    /// SDL counts timestamps in nanoseconds, hence the factor. Button 1 is the left one, and x is
    /// in window points, so the default of 50 is the picture's left edge. SDL_Event is a union
    /// whose members all begin with the type, so setting it in the inner struct sets it for the
    /// whole event.
    /// </summary>
    private static SDL_Event Button(SDL_EventType type, ulong milliseconds, float x = 50) =>
        new()
        {
            button = new SDL_MouseButtonEvent
            {
                type = type,
                timestamp = milliseconds * 1_000_000,
                button = 1,
                x = x,
            },
        };

    /// <summary>
    /// Unlike a mouse event, x and y are fractions of the window from 0 to 1. The id is the
    /// system's own number and need not match the Id of the touch.
    /// </summary>
    private static SDL_Event Finger(SDL_EventType type, ulong id, float x, float y, ulong milliseconds = 0) =>
        new()
        {
            tfinger = new SDL_TouchFingerEvent
            {
                type = type,
                timestamp = milliseconds * 1_000_000,
                fingerID = (SDL_FingerID)id,
                x = x,
                y = y,
            },
        };

    /// <summary>
    /// SDL marks mouse events that it derives from touches with a device id of their own, and which
    /// carries it here. Time and position stay at zero.
    /// </summary>
    private static SDL_Event Mouse(SDL_EventType type, bool byTouch) =>
        new()
        {
            button = new SDL_MouseButtonEvent
            {
                type = type,
                which = byTouch ? SDL3.SDL_TOUCH_MOUSEID : default,
                button = 1,
            },
        };
}
