/// <summary>
/// Feeds keys, text, pointer moves and clipboard contents into a running app and checks what an
/// InputField makes of them, and how the keyboard focus moves between fields, buttons, toggles and
/// sliders. A test calls Start first, because Field, With and PlaceOf work on the app's shared
/// static state in App, and disposes the app at its end. Input then comes from TestApp or straight
/// from App.Input, and the assertions read Text, Label, Anchor, Caret and App.Ui.Focus. PlaceOf
/// links letters to screen points, so pointer tests can aim at a character index, and With plays a
/// key together with a modifier.
/// </summary>
public class InputFieldTests
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_escape_key_in_the_same_frame_as_the_enter_key_goes_to_a_field_that_stays_open(bool staysOpen)
    {
        using var app = Start();
        Field().StaysOpen = staysOpen;
        app.Tap("Field");
        // Both keys go down before Frames runs, so the field meets Escape in the frame in which
        // Enter ends the typing. The focus is gone in both cases; TookKey tells them apart, being
        // true when StaysOpen is set.
        App.Input.KeyDown(Key.Enter);
        App.Input.KeyDown(Key.Escape);
        app.Frames();
        Assert.Equal(staysOpen, App.Ui.TookKey);
        Assert.Null(App.Ui.Focus);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_letter_still_held_when_the_typing_ends_steers_only_between_two_lines(bool awaitsNextLine)
    {
        using var app = Start();
        var field = Field();
        app.Tap("Field");
        field.AwaitsNextLine = awaitsNextLine;
        App.Input.KeyDown(Key.D);
        App.Input.Type("d");
        App.Input.KeyDown(Key.Enter);
        app.Frames();
        // D never gets a KeyUp, so false means that the end of the typing has dropped the held
        // key. With AwaitsNextLine it still counts as held.
        Assert.Equal(awaitsNextLine, App.Input.IsHeld(Key.D));
    }

    [Fact]
    public void A_key_that_was_held_before_the_field_was_tapped_writes_nothing_until_it_is_pressed_again()
    {
        using var app = Start();
        var field = Field();
        Press(Key.W, repeated: false);
        app.Tap("Field");
        // These repeats belong to the press from before the tap. Their letters are sent as well,
        // yet the field has to drop them, because W has not been released since.
        Press(Key.W, repeated: true);
        Press(Key.W, repeated: true);
        Assert.Equal("", field.Text);
        Press(Key.E, repeated: false);
        App.Input.KeyUp(Key.W);
        Press(Key.W, repeated: false);
        Press(Key.W, repeated: true);
        // The e comes from a fresh press, the first w from pressing W again after its release, and
        // the second w from a repeat of that new press.
        Assert.Equal("eww", field.Text);

        // Sends the letter with repeats too, so that dropping it is up to the field, and runs the
        // app after every stroke so that strokes are not merged into one frame.
        void Press(Key key, bool repeated)
        {
            App.Input.KeyDown(key, key, repeated);
            App.Input.Type($"{key}".ToLowerInvariant());
            app.Frames();
        }
    }

    [Fact]
    public void Text_can_be_typed_and_composed_and_selected_and_pasted()
    {
        using var app = Start();
        var field = Field();
        var events = new List<string>();
        field.Changed.Subscribe(text => events.Add($"changed {text}"));
        field.Submitted.Subscribe(text => events.Add($"submitted {text}"));
        field.Ended.Subscribe(text => events.Add($"ended {text}"));
        Assert.True(field.Placeholder!.Enabled);

        // Without a focused field this text must go nowhere; the first event expected below is
        // "changed ab".
        app.Type("nobody listens");
        app.Tap("Field");
        Assert.True(field.Editing && App.Ui.Focus == field.Owner);
        app.Type("ab");
        app.Press(Key.Left);
        app.Compose("かん");
        // While composing, the syllables show in the label at the caret, but Text keeps its old
        // value and no Changed is raised.
        Assert.Equal(("ab", "aかんb"), (field.Text, field.Label.Text));
        // The finished text takes the place of the composed かん, and the caret moves from 1 to 2,
        // behind the new character.
        app.Type("漢");
        Assert.Equal(("a漢b", "a漢b", 2), (field.Text, field.Label.Text, field.Caret));
        Assert.False(field.Placeholder.Enabled);

        // Shift and Left select 漢, the cut leaves "ab" and fills the clipboard, and selecting all
        // before the paste makes 漢 replace both letters.
        With(app, Key.Shift, Key.Left);
        With(app, Key.Control, Key.X);
        With(app, Key.Control, Key.A);
        With(app, Key.Shift, Key.Insert);
        Assert.Equal(("漢", "漢"), (field.Text, App.Input.Clipboard));

        // A letter that takes control and alt is no shortcut.
        App.Input.KeyDown(Key.Alt);
        With(app, Key.Control, Key.A);
        App.Input.KeyUp(Key.Alt);
        // Had this selected all, the anchor would be 0. The caret stays at 1, behind the pasted
        // character.
        Assert.Equal((1, 1), (field.Anchor, field.Caret));
        app.Press(Key.Enter);
        // Typing "ab" in one go raises one Changed. Enter raises Submitted before Ended, both with
        // the final text.
        Assert.Equal(["changed ab", "changed a漢b", "changed ab", "changed 漢", "submitted 漢", "ended 漢"], events);
        Assert.True(!field.Editing && App.Ui.Focus == null);
    }

    [Fact]
    public void Escape_and_a_press_elsewhere_end_the_typing_and_keep_the_text()
    {
        using var app = Start();
        var field = Field();
        Elements.Target("Elsewhere", field.Owner.Parent!, 300, 300, 50, 50);
        field.Text = "before";
        var ended = new List<string>();
        field.Ended.Subscribe(ended.Add);

        App.Ui.Focus = field.Owner;
        // Focus given by code selects the whole text, 0 to 6 for "before". That is why "first"
        // replaces it, and why "second" later replaces "first" instead of being appended.
        Assert.Equal((0, 6), (field.Anchor, field.Caret));
        app.Type("first");
        app.Press(Key.Escape);
        App.Ui.Focus = field.Owner;
        app.Type("second");
        app.Tap("Elsewhere");
        Assert.Equal(["first", "second"], ended);
        Assert.False(field.Editing);
    }

    /// <summary>
    /// Carets count UTF-16 units: the family emoji takes 8, so one step leads from 1 to 9.
    /// Control+Left stops at the start of a word, Control+Right at its end: 0, 3, 7 in "one two,
    /// three". In the three lines, which start at 0, 6 and 13, Down keeps the column: 8 is column
    /// 2, and 13 + 2 = 15. Up from 12 meets the shorter first line, yet Down returns to 12 and not
    /// to 11, so the wanted column outlives the short line.
    /// </summary>
    [Theory]
    //            text, caret, keys, caret after
    [InlineData("one two, three", 14, "Control+Left", 9)]
    [InlineData("one two, three", 0, "Control+Right Control+Right", 7)]
    [InlineData("東京タワーへ行く", 0, "Control+Right Control+Right Control+Right", 6)]
    [InlineData("a👨‍👩‍👧b", 1, "Right", 9)]
    [InlineData("a👨‍👩‍👧b", 9, "Left", 1)]
    [InlineData("one two", 3, "Home", 0)]
    [InlineData("one two", 3, "Up", 0)]
    [InlineData("first\nsecond\nthird", 8, "Down", 15)]
    [InlineData("first\nsecond\nthird", 12, "Up Up", 0)]
    [InlineData("first\nsecond\nthird", 12, "Up Down", 12)]
    [InlineData("first\nsecond\nthird", 8, "End", 12)]
    [InlineData("first\nsecond\nthird", 8, "Home", 6)]
    [InlineData("first\nsecond\nthird", 8, "Control+End", 18)]
    [InlineData("first\nsecond\nthird", 8, "Shift+End", 12)]
    public void Keys_move_the_caret_by_characters_words_and_lines(string text, int caret, string keys, int expected)
    {
        using var app = Start();
        var field = Field();
        // Comes before the text, because a field of one line turns line breaks into spaces.
        field.Multiline = text.Contains('\n');
        field.Text = text;
        App.Ui.Focus = field.Owner;
        // Taking the focus has selected everything, so both ends are set afterwards to begin
        // without a selection.
        field.Anchor = caret;
        field.Caret = caret;
        // A stroke without a plus sign gives an array of one key, whose first and last entries are
        // the same; With then presses it without a modifier.
        foreach (var key in keys.Split(' ').Select(stroke => stroke.Split('+').Select(Enum.Parse<Key>).ToArray()))
            With(app, key[0], key[^1]);
        // With Shift they select.
        Assert.Equal((keys.StartsWith("Shift") ? caret : expected, expected), (field.Anchor, field.Caret));
    }

    /// <summary>
    /// Full-width digits and letters are turned into plain ones instead of being dropped. A minus
    /// counts at the front only, a second point or @ is left out, and a tab or a whole "\r\n"
    /// becomes one space.
    /// </summary>
    [Theory]
    [InlineData(InputContent.Integer, "-1a２.3-", "-123")]
    [InlineData(InputContent.Decimal, "1.2.3", "1.23")]
    [InlineData(InputContent.Alphanumeric, "Ａb_9é", "Ab9")]
    [InlineData(InputContent.Email, "me@@here..jp ", "me@here.jp")]
    [InlineData(InputContent.Any, "tab\tline\r\nend", "tab line end")]
    public void A_field_accepts_only_its_type_of_content(InputContent content, string typed, string expected)
    {
        using var app = Start();
        var field = Field();
        field.Content = content;
        App.Ui.Focus = field.Owner;
        app.Type(typed);
        Assert.Equal(expected, field.Text);
        // Emptied first, so that the second check sees what the setter makes of the raw text and
        // not what the typing left behind. Both ways must obey the same rules.
        field.Text = "";
        field.Text = typed;
        Assert.Equal(expected, field.Text);
    }

    [Fact]
    public void Pasted_text_is_limited_and_filtered_and_a_password_cannot_be_copied()
    {
        using var app = Start();
        var field = Field();
        // "A B" takes 3 of the 6 and the first 👍 brings it to 5. The second would need 7, so it is
        // left out whole and one place stays free.
        field.Limit = 6;
        // The filter gets the text accepted so far, the index and the new character, and returns
        // what to insert. Here it capitalises the start of each word.
        field.Filter = (text, index, character) => index == 0 || text[index - 1] == ' ' ? char.ToUpperInvariant(character) : character;
        App.Input.Clipboard = "a b👍👍";
        App.Ui.Focus = field.Owner;
        With(app, Key.Control, Key.V);
        Assert.Equal("A B👍", field.Text); // 👍 counts as two, and is never cut in half

        field.Filter = null;
        field.Limit = 0;
        field.Content = InputContent.Password;
        // Selects the old text so that "key" replaces it. The copy further down must leave the
        // clipboard as it was, although all of the password is selected then.
        With(app, Key.Control, Key.A);
        app.Type("key");
        With(app, Key.Control, Key.A);
        With(app, Key.Control, Key.C);
        Assert.Equal(("•••", "a b👍👍"), (field.Label.Text, App.Input.Clipboard));

        field.ReadOnly = true;
        app.Type("x");
        app.Press(Key.Backspace);
        Assert.Equal("key", field.Text);
    }

    [Fact]
    public void What_was_typed_pasted_or_deleted_is_undone_step_by_step()
    {
        using var app = Start();
        var field = Field();
        field.Text = "My";
        App.Input.Clipboard = " big big";
        App.Ui.Focus = field.Owner;
        app.Press(Key.End);
        // Typed letter by letter, so that it is the field that joins them into undo steps, one for
        // " red" and one for " cat".
        foreach (var letter in " red cat")
            app.Type($"{letter}");
        With(app, Key.Control, Key.V);
        // One Backspace for each of the four characters of " big"; together they count as a single
        // undo step.
        foreach (var _ in " big")
            app.Press(Key.Backspace);
        With(app, Key.Control, Key.A);
        app.Type("x");

        var seen = new List<string>();
        // There are five steps to take back: the x with the selection it replaced, the deletion,
        // the paste and the two words. The sixth undo finds nothing more and leaves "My", which
        // code had set.
        foreach (var _ in Enumerable.Range(0, 6))
        {
            With(app, Key.Control, Key.Z);
            seen.Add(field.Text);
        }
        Assert.Equal(["My red cat big", "My red cat big big", "My red cat", "My red", "My", "My"], seen);
        With(app, Key.Control, Key.Y);
        With(app, Key.Control, Key.Y);
        Assert.Equal("My red cat", field.Text);
        // New typing drops the steps that could still be redone, so the Control+Y after it changes
        // nothing.
        app.Type("s");
        With(app, Key.Control, Key.Y);
        Assert.Equal("My red cats", field.Text);
    }

    [Fact]
    public void A_very_long_pasted_text_is_cut()
    {
        using var app = Start();
        var field = Field();
        field.Content = InputContent.Alphanumeric;
        App.Input.Clipboard = new string('a', 1_000_000);
        App.Ui.Focus = field.Owner;
        With(app, Key.Control, Key.V);
        // The second paste must not push the text beyond the length the first one was cut to. No
        // Limit is set, so this bound is the field's own.
        With(app, Key.Control, Key.V);
        Assert.Equal(16382, field.Text.Length);
    }

    [Fact]
    public void The_finger_places_the_caret_pulls_a_selection_and_picks_a_word()
    {
        using var app = Start();
        var field = Field();
        field.Text = "one two three";
        app.Tap(PlaceOf(field, 5));
        Assert.Equal((5, 5), (field.Anchor, field.Caret));
        // A second tap soon after the first at the same place picks the word around it: "two"
        // reaches from 4 to 7.
        app.Tap(PlaceOf(field, 5));
        Assert.Equal((4, 7), (field.Anchor, field.Caret));
        // The pause keeps the next press from counting as a further tap in the series, so the drag
        // selects by letters.
        app.Seconds(1);
        app.Drag(PlaceOf(field, 2), PlaceOf(field, 9));
        Assert.Equal((2, 9), (field.Anchor, field.Caret));
    }

    [Theory]
    [InlineData(4)]
    [InlineData(18)]
    public void A_tap_goes_on_at_the_tapped_letter_of_a_long_text_in_a_field_that_widens_while_it_is_open(int index)
    {
        using var app = Start();
        var field = Field();
        // Widens the label from 190 to 300 when the typing starts, which would shift the letters
        // under the finger if the field placed the caret by the new layout.
        App.Frame.Watch(() => field.Editing).Subscribe(open => field.Label.Owner.Rect.SizeDelta = new(open ? 300 : 190, 40));
        field.Text = "one two three four five six seven eight nine ten";
        app.Frames(2);
        var letter = PlaceOf(field, index);
        app.Tap(letter);
        app.Frames(2);
        // Besides the caret, this checks that the tapped letter is still at the same screen point
        // after the label has changed its width.
        Assert.Equal((index, index, letter), (field.Anchor, field.Caret, PlaceOf(field, index)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_tap_behind_the_last_letter_goes_on_at_the_end(bool multiline)
    {
        using var app = Start();
        var field = Field();
        field.Multiline = multiline;
        field.Text = multiline ? "a long first line\nend" : "end";
        // The point is right of "end" and just above the lower edge, so with two lines it meets
        // the last one. The expected caret is then 17 + 1 + 3 = 21.
        app.Tap(new Vector2(180, 2));
        Assert.Equal((field.Text.Length, field.Text.Length), (field.Anchor, field.Caret));
    }

    [Fact]
    public void A_tap_elsewhere_in_the_text_leaves_what_is_being_composed_where_it_is()
    {
        using var app = Start();
        var field = Field();
        app.Tap("Field");
        app.Type("ab");
        app.Press(Key.Left);
        app.Compose("かん");
        // Index 4 counts in the label, which shows "aかんb" although Text is still "ab". The tap has
        // to write かん at its old place before the b, and then put the caret at the end.
        app.Tap(PlaceOf(field, 4));
        Assert.Equal(("aかんb", 4), (field.Text, field.Caret));
    }

    [Fact]
    public void A_drag_that_continues_after_typing_has_ended_selects_nothing_later()
    {
        using var app = Start();
        var field = Field();
        field.Text = "one two three";
        app.Tap(PlaceOf(field, 2));
        app.Seconds(1);
        // The pointer is driven by hand, because Escape has to come between the move and the
        // release.
        App.Input.PointerDown(1, PlaceOf(field, 2));
        app.Frames();
        App.Input.PointerMove(1, PlaceOf(field, 9));
        app.Frames(2);
        Assert.Equal((2, 9), (field.Anchor, field.Caret));
        app.Press(Key.Escape);
        App.Input.PointerUp(1, PlaceOf(field, 9));
        app.Seconds(1);
        // If the field still held on to the broken-off drag, this tap would pull a selection
        // instead of leaving both ends at 0.
        app.Tap(PlaceOf(field, 0));
        app.Frames(3);
        Assert.Equal((0, 0), (field.Anchor, field.Caret));
    }

    [Fact]
    public void A_press_elsewhere_keeps_the_text_that_is_being_composed()
    {
        using var app = Start();
        var field = Field();
        Elements.Target("Elsewhere", field.Owner.Parent!, 300, 300, 50, 50);
        app.Tap("Field");
        app.Type("가나");
        app.Compose("다");
        app.Tap("Elsewhere");
        // The unfinished 다 becomes part of Text as if it had been confirmed, and appears once in
        // the label.
        Assert.Equal(("가나다", "가나다"), (field.Text, field.Label.Text));
    }

    [Fact]
    public void A_long_text_scrolls_to_show_the_caret()
    {
        using var app = Start();
        var field = Field();
        field.Text = string.Concat(Enumerable.Repeat("long text ", 20));
        App.Ui.Focus = field.Owner;
        field.Anchor = 200;
        field.Caret = 200;
        // The label ends at 10 + 190 = 200, so the caret behind the last of the 200 characters has
        // to appear near that edge.
        Assert.InRange(PlaceOf(field, 200).X, 190, 210);
        app.Press(Key.Home);
        Assert.Equal(10, PlaceOf(field, 0).X);
        App.Ui.Focus = null;
        Assert.Equal(Vector2.Zero, field.Label.ScrollOffset); // cut, from its beginning
    }

    [Fact]
    public void A_text_for_which_the_field_grows_afterwards_is_no_longer_cut()
    {
        using var app = Start();
        var field = Field();
        var label = field.Label.Owner.Rect;
        field.SetWithoutNotice(string.Concat(Enumerable.Repeat("long text ", 20)));
        app.Frames();
        var cut = field.Label.PaintBounds(label.Area.Size);
        // One unit more than the laid-out text in both directions, so that there is no edge left
        // to cut at.
        label.SizeDelta = field.Label.Layout.Size + Vector2.One;
        app.Frames();
        Assert.True(field.Label.PaintBounds(label.Area.Size).Top < cut.Top, "Its letters are still cut at the edge.");
    }

    [Fact]
    public void Spaces_at_the_end_of_a_wrapped_line_do_not_scroll_the_text()
    {
        using var app = Start();
        var field = Field();
        field.Label.Wrap = true;
        var line = "";
        // Finds the longest run of i that still fits, so that the three spaces typed after it are
        // what goes beyond the width.
        while (field.Label.LayoutOf(line + "i").Size.X <= field.Label.Owner.Rect.Area.Width)
            line += "i";
        App.Ui.Focus = field.Owner;
        app.Type(line + "   ");
        Assert.Equal(10, PlaceOf(field, 0).X);
    }

    [Fact]
    public void A_question_that_comes_to_lie_over_the_field_gets_the_keys()
    {
        using var app = Start();
        var field = Field();
        app.Tap("Field");
        app.Type("a");
        var question = Elements.Target("Question", Elements.Canvas(), 0, 0, 400, 400);
        // The new canvas covers the field while it is still focused. Enter must then end the
        // typing without being taken by the interface, and the b must not arrive.
        app.Press(Key.Enter);
        app.Type("b");
        Assert.Equal(("a", false, false), (field.Text, field.Editing, App.Ui.TookKey));
        Assert.True(question.IsInReach() && field.Owner.IsCovered());
    }

    [Fact]
    public void Tab_goes_round_the_fields_that_can_be_used()
    {
        using var app = Start();
        // Lies at the same place as First but on a lower canvas, so it is hidden and Tab has to
        // pass over it. Beside is on a still lower canvas, yet nothing covers it, so it belongs to
        // the round: First, Second, Beside.
        Field("Covered", Elements.Canvas("Behind", order: -1));
        var first = Field("First");
        var second = Field("Second", first.Owner.Parent);
        second.Owner.Rect.Position = new(0, 50);
        var disabled = Field("Disabled", first.Owner.Parent);
        disabled.Owner.Rect.Position = new(0, 100);
        disabled.Interactable = false;
        var behind = Field("Beside", Elements.Canvas("FurtherBehind", order: -2));
        behind.Owner.Rect.Position = new(0, 150);
        app.Press(Key.Tab);
        Assert.True(first.Editing);
        app.Press(Key.Tab);
        Assert.True(second.Editing && !first.Editing);
        app.Press(Key.Tab);
        Assert.True(behind.Editing);
        app.Press(Key.Tab);
        Assert.True(first.Editing);
        With(app, Key.Shift, Key.Tab);
        Assert.True(behind.Editing);
        With(app, Key.Shift, Key.Tab);
        Assert.True(second.Editing);
        // Switching off the focused object has to clear the focus, too.
        second.Owner.Active = false;
        Assert.Null(App.Ui.Focus);
    }

    [Fact]
    public void Tab_also_reaches_what_keys_can_switch_and_press()
    {
        using var app = Start();
        var field = Field();
        var form = field.Owner.Parent!;
        var toggle = Elements.Target("Toggle", form, 0, 100, 50, 50).Add<Toggle>();
        var slider = Elements.Target("Slider", form, 0, 160, 50, 50).Add<Slider>();
        var button = Elements.Target("Send", form, 0, 280, 50, 50).Add<Button>();
        var sent = 0;
        button.Clicked.Subscribe(_ => sent++);
        app.Tap("Field");

        app.Press(Key.Tab);
        app.Press(Key.Space);
        Assert.True(toggle.IsOn && App.Ui.TookKey && !field.Editing);
        app.Press(Key.Tab);
        app.Press(Key.Right);
        Assert.Equal(0.05f, slider.Value);
        app.Press(Key.Tab);
        app.Press(Key.Enter);
        Assert.Equal((1, true), (sent, App.Ui.TookKey));

        // The back key is for the page, and what is hidden gets no keys.
        app.Press(Key.Escape);
        // Escape takes the focus away but is not reported as taken, unlike Space and Enter before
        // it, so the page can still react to it.
        Assert.Equal((false, null), (App.Ui.TookKey, App.Ui.Focus));
        App.Ui.Focus = button.Owner;
        button.Owner.Active = false;
        Assert.Null(App.Ui.Focus);
    }

    [Fact]
    public void Arrows_go_to_the_nearest_button_of_a_page_in_their_direction()
    {
        using var app = Start();
        var canvas = Elements.Canvas();
        var page = new SceneObject("Page", canvas);
        // Anchors at both corners and no extra size stretch the page over its whole canvas.
        page.Rect.AnchorMin = Vector2.Zero;
        page.Rect.AnchorMax = Vector2.One;
        page.Rect.SizeDelta = Vector2.Zero;
        page.Add<Image>();
        foreach (var (name, x, y, width) in ((string, float, float, float)[])[("Left", 0, 0, 90), ("Right", 100, 0, 90), ("Wide", 0, 100, 190)])
            Elements.Target(name, page, x, y, width, 90).Add<Button>();
        var first = App.Scene.Find("Left")!;
        App.Ui.Focus = first;

        var seen = new List<string>();
        foreach (var key in (Key[])[Key.Left, Key.Right, Key.Right, Key.Up, Key.Down, Key.Up, Key.Down])
        {
            app.Press(key);
            seen.Add(App.Ui.Focus!.Name);
        }
        // Down from Wide may lead to either button: its middle is at 95, theirs are at 45 and 145,
        // equally far. So the test checks the two visits to Wide and the first three names, where
        // an arrow without a target keeps the focus.
        Assert.Equal(2, seen.Count(static name => name == "Wide"));
        Assert.Equal(["Left", "Right", "Right"], seen.Take(3));

        // Whoever steers means the next keys for the avatar, too.
        App.Ui.Focus = first;
        var stick = Elements.Target("Stick", page, 200, 0, 90, 90).Add<Joystick>();
        app.Press(Key.Right);
        Assert.Null(App.Ui.Focus);
        stick.Owner.Active = false;
        App.Ui.Focus = first;

        // Before a scene they go on from what the tab key has chosen, and choose nothing by themselves.
        page.Get<Image>()!.Color = Color.Clear;
        app.Press(Key.Right);
        Assert.Equal(("Right", true), (App.Ui.Focus!.Name, App.Ui.TookKey));
        app.Press(Key.Escape);
        app.Press(Key.Right);
        Assert.Null(App.Ui.Focus);
    }

    [Theory]
    [InlineData(150, 50, Key.Right, "Third")]
    [InlineData(250, 50, Key.Right, "Third")] // nothing is further to the right
    [InlineData(250, 150, Key.Up, "Third")] // beside all buttons, it begins with the nearest that stays on the page
    [InlineData(50, 250, Key.Right, "First")] // it has closed what was there
    public void Arrows_go_on_from_the_click_into_a_page(float x, float y, Key key, string expected)
    {
        using var app = Start();
        var page = Elements.Target("Page", Elements.Canvas(), 0, 0, App.Screen.Width, App.Screen.Height);
        page.Add<Image>();
        // Lies 10 above the click at (250, 150), while Third ends 60 below it. Landing on Third
        // therefore shows that a button with LeavesPage is passed over.
        Elements.Target("Back", page, 200, 160, 90, 90).Add<Button>().LeavesPage = true;
        foreach (var (name, left) in ((string, float)[])[("First", 0), ("Second", 100), ("Third", 200)])
            Elements.Target(name, page, left, 0, 90, 90).Add<Button>();
        var notice = Elements.Target("Notice", page, 0, 200, 90, 90).Add<Button>();
        notice.Clicked.Subscribe(_ => notice.Owner.Destroy());

        app.Tap(new Vector2(x, y));
        app.Press(key);
        Assert.Equal(expected, App.Ui.Focus!.Name);
    }

    [Fact]
    public void Tab_brings_the_next_field_into_view()
    {
        using var app = Start();
        var list = Elements.Target("List", Elements.Canvas(), 0, 0, 200, 300).Add<ScrollView>();
        // The view shows 300 of 2000 units, and the offset of -1700 brings the top end into it.
        // Upper starts at 1900 - 1700 = 200, in view, and Lower at 1000 - 1700 = -700, far
        // outside.
        list.Content = Elements.Box("Content", list.Owner, 0, -1700, 200, 2000);
        var upper = Field("Upper", list.Content);
        var lower = Field("Lower", list.Content);
        upper.Owner.Rect.Position += new Vector2(0, 1900);
        lower.Owner.Rect.Position += new Vector2(0, 1000);
        App.Ui.Focus = upper.Owner;
        foreach (var field in new[] { lower, upper })
        {
            app.Press(Key.Tab);
            app.Frames();
            Assert.True(field.Editing);
            // A field is 40 high, so a middle between 20 and 280 means that all of it lies within
            // the 300 of the list.
            Assert.InRange(field.Owner.Rect.ToScreen(field.Owner.Rect.Area.Center).Y, 20, 280);
        }
    }

    [Fact]
    public void Keys_never_change_what_is_clipped_away()
    {
        using var app = Start();
        var pages = Elements.Target("Pages", Elements.Canvas(), 0, 0, 200, 300).Add<ScrollView>();
        pages.Owner.Add<Mask>();
        pages.Horizontal = true;
        pages.Vertical = false;
        // Shifted by a whole page, so the slider at 0 to 150 lies at -200 to -50, left of what the
        // mask shows.
        pages.Content = Elements.Box("Content", pages.Owner, -200, 0, 400, 300);
        pages.Owner.Add<Pager>();
        var slider = Elements.Target("OnFirstPage", pages.Content, 0, 100, 150, 50).Add<Slider>();
        app.Press(Key.Tab);
        Assert.Null(App.Ui.Focus);

        // Focused while it was in view.
        App.Ui.Focus = slider.Owner;
        app.Press(Key.Right);
        Assert.Equal((0, false), (slider.Value, App.Ui.TookKey));
    }

    [Fact]
    public void Typing_appends_to_a_text_that_code_sets_in_a_focused_field()
    {
        using var app = Start();
        var field = Field();
        App.Ui.Focus = field.Owner;
        // Unlike taking the focus, setting the text in a focused field leaves the caret at the end
        // with nothing selected; otherwise " 7" would replace the name.
        field.Text = "Chiyoda";
        app.Type(" 7");
        Assert.Equal("Chiyoda 7", field.Text);
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 2)]
    public void A_tap_on_the_scene_only_ends_the_typing_unless_the_field_just_stayed_open(bool awaitsNextLine, int expectedTaps)
    {
        using var app = Start();
        var field = Field();
        var taps = 0;
        new SceneObject("World").Add<TapGesture>().Tapped.Subscribe(_ => taps++);
        app.Frames();
        app.Tap(field.Owner.Rect.ToScreen(field.Owner.Rect.Area.Center));
        Assert.True(field.Editing);
        field.AwaitsNextLine = awaitsNextLine;
        // Without AwaitsNextLine this tap is used up by ending the typing, and the one after it is
        // the first to count. With it, the scene gets both.
        app.Tap(new Vector2(300, 300));
        Assert.False(field.Editing);
        app.Tap(new Vector2(300, 300));
        Assert.Equal(expectedTaps, taps);
    }

    private static TestApp Start() => TestApp.Start(new AppOptions { AssetRoots = [TestFonts.Root] });

    /// <summary>200 x 40 in the lower left corner, with the text 10 inside.</summary>
    private static InputField Field(string name = "Field", SceneObject? parent = null)
    {
        // Without a parent, every call makes a canvas of its own. Fields that should share one
        // have to be given the parent.
        var owner = Elements.Target(name, parent ?? Elements.Canvas(), 0, 0, 200, 40);
        var field = owner.Add<InputField>();
        field.Label = Elements.Box("Label", owner, 10, 0, 190, 40).Add<PlainText>();
        field.Placeholder = Elements.Box("Placeholder", owner, 10, 0, 190, 40).Add<PlainText>();
        // Brings the label and placeholder into the empty state without raising Changed. The
        // layout right after it lets a test aim at the field before any frame has run.
        field.SetWithoutNotice("");
        App.Ui.LayoutNow();
        return field;
    }

    /// <summary>
    /// Gives the screen point at the left edge of a character, at half the label's height, so it
    /// suits single lines. The index counts in the shown text, including what is being composed,
    /// and may equal its length to mean the end. Scrolling is subtracted: index 0 of an unscrolled
    /// field has X = 10.
    /// </summary>
    private static Vector2 PlaceOf(InputField field, int index)
    {
        var rect = field.Label.Owner.Rect;
        var offset = field.Label.ScrollOffset ?? default;
        return rect.ToScreen(new Vector2(rect.Area.X + field.Label.Layout.Characters[index].X - offset.X, rect.Area.Center.Y));
    }

    /// <summary>
    /// Holds the modifier around one press of the key and then releases it, so that it does not act
    /// on later strokes. If both are the same key, the press alone sends it down.
    /// </summary>
    private static void With(TestApp app, Key modifier, Key key)
    {
        if (modifier != key)
            App.Input.KeyDown(modifier);
        app.Press(key);
        App.Input.KeyUp(modifier);
        app.Frames();
    }
}
