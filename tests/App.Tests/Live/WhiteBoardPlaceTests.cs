/*
 * Checks where the whiteboard of a live ends up, for its owner (LiveWhiteBoardView) and for
 * viewers (ReceivedWhiteBoardView). OpenBoard sets up a camera, the local avatar and a canvas with
 * one board. An owner's board is then opened with ToggleWhiteBoard, filled by Write and dragged by
 * Drop, while a viewer's board gets messages. Tests compare rectangles on the screen, where Y
 * grows upwards, with those of faces and buttons. Message.Pos is a place in the window, not on the
 * screen, and may differ from where the board stands at the moment.
 */
using Tesmira.Avatars;

namespace Tesmira.Features;

public sealed class WhiteBoardPlaceTests
{
    private const string Text = "Over here";

    [Fact]
    public void It_stays_where_its_owner_drops_it_but_slips_off_a_face()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        // Gives the board time to settle, so that a late move would be noticed too.
        view.App.Seconds(2);
        var face = FacesOnScreen.FindBare().Single();
        Assert.False(face.Overlaps(board.Owner.Rect.OnScreen()), "It opens over a face.");

        DropAboveFace(view, board);
        var dropped = board.Owner.Rect.OnScreen();
        view.App.Seconds(2);
        // Hair is no obstacle: the place right above the face is kept exactly.
        Assert.Equal(dropped, board.Owner.Rect.OnScreen());

        // No time passes after this drop, so the board must slip away at once. The place it slips
        // to is also the one in its message.
        Drop(view, board, face.Center);
        Assert.False(FacesOnScreen.FindBare().Single().Overlaps(board.Owner.Rect.OnScreen()), "It covers the face.");
        Assert.Equal(board.Owner.Rect.Position, board.Message.Pos);
    }

    [Fact]
    public void Above_a_face_it_grows_upwards_and_is_back_when_the_line_is_deleted()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        DropAboveFace(view, board);
        var before = board.Owner.Rect.OnScreen();

        Write(board, Text + "\nand there");
        view.App.Seconds(2);
        var grown = board.Owner.Rect.OnScreen();
        // Y is the lower edge. It stays while the height grows, so the new line pushes the board
        // up and away from the face below.
        Assert.Equal(before.Y, grown.Y, 0.5f);
        Assert.True(grown.Height > before.Height);

        // More than there is room for.
        Write(board, Text + "\n1\n2\n3\n4\n5\n6\n7\n8\n9");
        // The text before was too tall for the place and forced the board elsewhere. That must not
        // replace the place its owner chose, to which it returns with the short text.
        Write(board, Text);
        view.App.Seconds(2);
        Assert.Equal(before, board.Owner.Rect.OnScreen());
    }

    /// <summary>
    /// The board keeps its distance from the middle, measured in window heights on both axes, as
    /// people are drawn in that scale. Centred at (150, 240) in 540 x 960 it is (-0.125, -0.25)
    /// from the middle, which gives (587.5, 225) in 1400 x 900.
    /// </summary>
    [Fact]
    public void In_a_window_of_another_size_it_stays_beside_people_and_comes_back()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(540, 960);
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        Drop(view, board, new Vector2(150, 240));
        var before = board.Owner.Rect.OnScreen();

        App.Screen.SetSize(1400, 900);
        view.App.Seconds(2);
        var fromMiddle = (board.Owner.Rect.OnScreen().Center - new Vector2(700, 450)) / 900;
        Assert.Equal((before.Center.X - 270) / 960, fromMiddle.X, 0.01f);
        Assert.Equal((before.Center.Y - 480) / 960, fromMiddle.Y, 0.01f);

        // There is no room so far from the middle in the narrow one.
        Drop(view, board, new Vector2(200, 200));
        // About 500 pixels left of the middle at a height of 900 would be 533 at 960, but the
        // narrow window has just 270 on that side. The board is therefore held at the left edge.
        var atEdge = board.Owner.Rect.OnScreen();
        App.Screen.SetSize(540, 960);
        view.App.Seconds(2);
        Assert.InRange(board.Owner.Rect.OnScreen().X, 0, 30);

        App.Screen.SetSize(1400, 900);
        view.App.Seconds(2);
        // Being held at the edge is temporary: the chosen place is remembered and comes back with
        // the wide window.
        Assert.Equal(atEdge, board.Owner.Rect.OnScreen());
    }

    [Fact]
    public void In_another_place_it_is_docked_and_back_in_the_studio_it_is_where_its_owner_has_put_it()
    {
        const int Studio = 0;
        const int Room = 102;
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        // A board that has not been dragged yet is docked, so this is the place to expect in the
        // room.
        var docked = board.Owner.Rect.OnScreen();
        DropAboveFace(view, board);
        var dropped = board.Owner.Rect.OnScreen();

        // The arguments are the old place and the new one. Both changes take effect without a
        // frame in between.
        board.ChangePlace(Studio, Room);
        Assert.Equal(docked, board.Owner.Rect.OnScreen());
        board.ChangePlace(Room, Studio);
        Assert.Equal(dropped, board.Owner.Rect.OnScreen());
    }

    [Fact]
    public void Dropped_on_a_button_it_slips_beside_it_and_is_there_again_after_changes_of_the_windows_size()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(1100, 700);
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        // Made under the board's own parent, as buttons of the same window are what the board has
        // to avoid.
        var button = App.Assets.Load<ObjectTemplate>("Look/GlassIconButton")!.Create(board.Owner.Parent!);
        button.Rect.Position = new Vector2(500, 300);
        board.ToggleWhiteBoard();
        var longText = string.Join(' ', Enumerable.Repeat(Text, 20));
        Write(board, longText);
        Drop(view, board, button.Rect.OnScreen().Center);
        // The place after slipping is what has to survive the narrow window, where the long text
        // leaves little choice.
        var place = board.Owner.Rect.OnScreen();
        Assert.False(place.Overlaps(button.Rect.OnScreen()), "It covers the button.");
        // 350 is half the window's height, so the board may not flee to the lower half.
        Assert.True(place.Center.Y > 350, "It is far from where it was dropped.");

        App.Screen.SetSize(420, 700);
        view.App.Seconds(2);
        App.Screen.SetSize(1100, 700);
        view.App.Seconds(2);
        Assert.Equal(place, board.Owner.Rect.OnScreen());

        // It grows over the button.
        Write(board, Text);
        // The short board fits beside the button. The long text that follows makes it reach over
        // it.
        Drop(view, board, button.Rect.OnScreen().Center - new Vector2(150, 0));
        board.InputField.GoOn();
        Write(board, longText);
        view.App.Seconds(2);
        // An overlap is wanted here: a board that jumped away under the writer's hands would be
        // worse than a covered button.
        Assert.True(board.Owner.Rect.OnScreen().Overlaps(button.Rect.OnScreen()), "It has moved while its owner writes.");
        // Taking the focus away ends the writing, and from then on the board may make way.
        App.Ui.Focus = null;
        view.App.Seconds(2);
        Assert.False(board.Owner.Rect.OnScreen().Overlaps(button.Rect.OnScreen()), "It has grown over the button.");
    }

    [Fact]
    public void Dropped_on_a_button_above_a_face_it_slips_sideways_over_hair_rather_than_far_away()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(1100, 700);
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        // There is no room above the hair.
        Write(board, string.Join('\n', Enumerable.Repeat($"{Text} {Text} here", 9)));
        DropAboveFace(view, board);
        // Aims 30 pixels to the right of where the board already stands, towards the button made
        // below.
        var dropped = board.Owner.Rect.OnScreen().Center + new Vector2(30, 0);
        var button = App.Assets.Load<ObjectTemplate>("Look/GlassIconButton")!.Create(board.Owner.Parent!);
        // Half a board's width to the right of the board's position, so the drop that follows has
        // to meet the button.
        button.Rect.Position = board.Owner.Rect.Position + new Vector2(board.Owner.Rect.SizeDelta.X / 2, 0);
        view.App.Frames();

        Drop(view, board, dropped);
        var beside = board.Owner.Rect.OnScreen();
        Assert.False(beside.Overlaps(button.Rect.OnScreen()), "It covers the button.");
        Assert.False(FacesOnScreen.FindBare().Single().Overlaps(beside), "It covers the face.");
        // At least 1 shows that the board had to move at all, at most 100 that it took the near
        // place over the hair.
        Assert.InRange(Vector2.Distance(dropped, beside.Center), 1, 100);
    }

    [Fact]
    public void Hidden_for_a_while_it_slips_off_a_face_that_has_come_there_soon_after_it_is_back()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        DropAboveFace(view, board);
        view.App.Seconds(2);
        // The group belongs to the parent, so the board is hidden without being closed or told
        // about it.
        var group = board.Owner.Parent!.Add<CanvasGroup>();
        group.Alpha = 0;
        view.App.Seconds(2);
        // The face comes while the board cannot be seen. After its return the board has one second
        // to notice.
        BringFaceBehind(board);
        group.Alpha = 1;
        view.App.Seconds(1);
        Assert.False(FacesOnScreen.FindBare().Single().Overlaps(board.Owner.Rect.OnScreen()), "It covers the face.");
    }

    [Fact]
    public void While_its_owner_writes_a_counter_shows_that_it_is_nearly_full()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        view.App.Frames();
        // Nothing here sets the focus: opening the board and running a frame is enough to be
        // writing.
        var counter = board.Owner.Find("WhiteBoardCounter")!;
        Write(board, new string('a', 200));
        view.App.Frames();
        Assert.False(counter.ActiveInScene);

        // One character too many: the counter stops at 250 of 250. At 200 it was still hidden, so
        // it appears somewhere between the two.
        Write(board, new string('a', 251));
        view.App.Frames();
        Assert.True(counter.ActiveInScene);
        Assert.Equal("250/250", counter.Require<PlainText>().Text);

        App.Ui.Focus = null;
        view.App.Frames();
        Assert.False(counter.ActiveInScene);
    }

    [Fact]
    public void A_restored_board_is_docked_if_it_was()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        var docked = board.Message.Pos;

        // The place may come back without its fractions. (12.7, 34.2) restored as (12, 34) must
        // still be known as the docked place, and the exact numbers return.
        Restore(docked with { X = MathF.Truncate(docked.X), Y = MathF.Truncate(docked.Y) });
        Assert.True(board.IsDocked);
        Assert.Equal(docked, board.Message.Pos);

        // 300 lower is clearly another place, so it is kept as it is and the board is not docked.
        var dragged = docked - new Vector2(0, 300);
        Restore(dragged);
        Assert.False(board.IsDocked);
        Assert.Equal(dragged, board.Message.Pos);

        void Restore(Vector2 position)
        {
            board.SetMessageSender(new LiveWhiteBoardMessage(position, Text));
            view.App.Frames();
        }
    }

    [Fact]
    public void Viewers_see_it_docked_while_it_would_hide_a_face_or_until_its_owner_moves_it()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        var window = board.Owner.Parent!.Rect;
        // Counted from the middle of the window, to the left and far down, where no face is.
        var free = new Vector2(-190, -400);
        Send(free, Text);
        Assert.False(board.IsDocked);
        Assert.Equal(free.Y, board.Owner.Rect.Position.Y);

        // Turns the face's centre on the screen into the same kind of place as a message holds,
        // counted from the window's middle.
        var face = window.FromScreen(FacesOnScreen.FindBare().Single().Center) - window.Area.Center;
        Send(face, Text);
        Assert.True(board.IsDocked);
        var top = board.Owner.Rect.OnScreen().Max.Y;
        // Docked means that the upper edge is in the top twentieth of the screen.
        Assert.InRange(top, App.Screen.Height * 0.95f, App.Screen.Height);

        // It has only grown in its owner's window.
        Send(free, Text + "\nand there");
        // The first place comes again, with more text. That is no move by the owner, so the board
        // stays docked and grows downwards from its upper edge.
        view.App.Seconds(2);
        Assert.Equal(top, board.Owner.Rect.OnScreen().Max.Y, 0.5f);

        // A single unit is enough to count as a move.
        Send(free + Vector2.UnitY, Text + "\nand there");
        Assert.False(board.IsDocked);

        void Send(Vector2 position, string text) => board.SetMessageReceiver(new LiveWhiteBoardMessage(position, text));
    }

    [Fact]
    public void Viewers_see_it_over_clothes_where_its_owner_has_put_it_or_right_beside_a_button()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        var face = FacesOnScreen.FindBare().Single();
        var window = board.Owner.Parent!.Rect;
        // One face height below the face's lower edge, which is over the clothes. Only the face
        // itself is to be avoided there.
        var place = window.FromScreen(face.Center with { Y = face.Y - face.Height }) - window.Area.Center;
        board.SetMessageReceiver(new LiveWhiteBoardMessage(place, Text));
        view.App.Seconds(2);
        Assert.False(board.IsDocked);
        Assert.Equal(place.Y, board.Owner.Rect.Position.Y, 0.5f);

        var button = App.Assets.Load<ObjectTemplate>("Look/GlassIconButton")!.Create(board.Owner.Parent!);
        // The button appears under a board that already stands there, and no message comes, so the
        // board has to notice it by itself.
        button.Rect.Position = place - new Vector2(0, 20);
        view.App.Seconds(2);
        AssertIsBesideButton();
        // A new message, one unit lower, asks again for a place at the button. The answer must be
        // the same as before.
        board.SetMessageReceiver(new LiveWhiteBoardMessage(place - Vector2.UnitY, Text));
        view.App.Seconds(2);
        AssertIsBesideButton();

        void AssertIsBesideButton()
        {
            // For a button the board moves a little aside, whereas a face at its place would send
            // it to the dock.
            Assert.False(board.IsDocked);
            Assert.False(board.Owner.Rect.OnScreen().Overlaps(button.Rect.OnScreen()), "It covers the button.");
            Assert.False(board.Owner.Rect.OnScreen().Overlaps(FacesOnScreen.FindBare().Single()), "It covers the face.");
        }
    }

    [Fact]
    public void For_viewers_it_comes_back_when_nobody_is_at_its_place_any_more_and_stays_while_a_draw_hides_it()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        var window = board.Owner.Parent!;
        var camera = App.Scene.MainCamera!;
        var message = new LiveWhiteBoardMessage(new Vector2(-190, -400), Text);
        board.SetMessageReceiver(message);
        var place = board.Owner.Rect.OnScreen();

        ShowFaceBehindBoard();
        Assert.True(board.IsDocked);
        // Takes the face away again. The board gets six seconds to return without a new message.
        // The next use of BringFaceBehind also needs the shift to be zero.
        camera.LensShift = default;
        view.App.Seconds(6);
        Assert.Equal(place, board.Owner.Rect.OnScreen());

        // While the window is invisible, a face at the board's place must not send it to the dock,
        // even when the message is repeated.
        window.Add<CanvasGroup>().Alpha = 0;
        ShowFaceBehindBoard();
        Assert.Equal(place, board.Owner.Rect.OnScreen());

        void ShowFaceBehindBoard()
        {
            BringFaceBehind(board);
            view.App.Seconds(1);
            // The same message again makes the board judge its place anew, now with the face
            // behind it.
            board.SetMessageReceiver(message);
            view.App.Seconds(1);
        }
    }

    [Fact]
    public void Its_owner_sends_where_they_have_put_it_also_while_it_makes_way_for_a_face()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        Write(board, Text);
        DropAboveFace(view, board);
        // The place as it is sent, which is what viewers get and what has to stay.
        var dropped = board.Message.Pos;
        BringFaceBehind(board);

        // Somebody comes, and the board looks around.
        App.Screen.SetSize(App.Screen.Width, App.Screen.Height + 1);
        view.App.Seconds(2);
        // The board itself has moved aside, unlike after a drop on a face, where the new place is
        // also sent. The 1.5 below leaves room for the change of the window by one pixel.
        Assert.True(Vector2.Distance(dropped, board.Owner.Rect.Position) > 20, "It covers the face.");
        Assert.True(Vector2.Distance(dropped, board.Message.Pos) < 1.5f, $"{dropped} became {board.Message.Pos}.");
    }

    [Fact]
    public void No_empty_lines_stay_below_the_text_when_its_owner_has_written()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        view.App.Frames();
        Write(board, Text + "\n\n");
        // The empty lines go as soon as the writing ends, without a frame in between. Until then
        // they may stay, as the owner might go on below them.
        App.Ui.Focus = null;
        Assert.Equal(Text, board.InputField.Text);
    }

    /// <summary>
    /// Ten lines are shown: the first nine line breaks stay and the later ones become spaces, so no
    /// word is lost. A text of nothing but white space leaves the board inactive.
    /// </summary>
    [Theory]
    [InlineData("Hi\n", "Hi")]
    [InlineData("\n \n", "")]
    [InlineData("1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12", "1\n2\n3\n4\n5\n6\n7\n8\n9\n10 11 12")]
    public void Viewers_see_no_empty_lines_at_the_end_and_no_more_than_fit_into_their_window(string text, string shown)
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        board.SetMessageReceiver(new LiveWhiteBoardMessage(default, text));
        Assert.Equal((shown, shown != ""), (board.InputField.Text, board.Owner.Active));
    }

    /// <summary>
    /// Sets the text directly instead of typing it, and calls Resize so that the rectangle is right
    /// for the next line of a test, without a frame.
    /// </summary>
    private static void Write(LiveWhiteBoardView board, string text)
    {
        board.InputField.Text = text;
        board.Resize();
    }

    /// <summary>
    /// Moves the picture instead of the avatar. A shift of 1 is half a window: a board 270 pixels
    /// to the right of the face in a window 540 wide needs 2 * 270 / 540 = 1. The shift is set, not
    /// added to, so it must be zero before the call.
    /// </summary>
    private static void BringFaceBehind(WhiteBoardView board)
    {
        var way = board.Owner.Rect.OnScreen().Center - FacesOnScreen.FindBare().Single().Center;
        App.Scene.MainCamera!.LensShift = 2 * way / new Vector2(App.Screen.Width, App.Screen.Height);
    }

    /// <summary>Over the hair.</summary>
    private static void DropAboveFace(TestView view, LiveWhiteBoardView board)
    {
        var face = FacesOnScreen.FindBare().Single();
        // The board's lower edge ends up 6 pixels above the face: with the face's top at 600 and a
        // height of 80, the centre goes to 646 and the edge to 606.
        Drop(view, board, face.Center with { Y = face.Max.Y + board.Owner.Rect.OnScreen().Height / 2 + 6 });
    }

    /// <summary>
    /// A board is dragged by its grip, but the argument is meant for its centre, so the distance
    /// between the two is kept. With the grip at (100, 300), the centre at (200, 280) and the goal
    /// (500, 400), the grip is dragged to (400, 420).
    /// </summary>
    private static void Drop(TestView view, LiveWhiteBoardView board, Vector2 middle)
    {
        var grip = board.Owner.Find("Grip")!.Rect.OnScreen().Center;
        view.App.Drag(grip, grip + middle - board.Owner.Rect.OnScreen().Center);
    }

    private static T OpenBoard<T>(TestView view, string template)
        where T : WhiteBoardView
    {
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        var avatar = App.Scene.GetAll<AvatarModerator>().Single(static avatar => avatar.AvatarType == AvatarType.Local);
        // Tests ask for the single face on the screen, and Single throws if there is none, so the
        // character must be there first.
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView != null));
        var canvas = new SceneObject("Canvas").Add<Canvas>().Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/" + template)!.Create(canvas).Require<T>();
        // Lets the new board be laid out before a test measures it.
        view.App.Frames();
        return board;
    }
}
