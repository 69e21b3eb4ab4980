using Tesmira.Avatars;

namespace Tesmira.Features;

public sealed class WhiteBoardPlaceTests
{
    [Fact]
    public void The_whiteboard_stays_where_it_is_dropped_but_slips_off_a_face()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        board.InputField.Text = "Over here";
        view.App.Seconds(2);
        var face = FacesOnScreen.FindBare().Single();
        Assert.False(face.Overlaps(board.Owner.Rect.OnScreen()), "It opens over a face.");

        // Over the hair, right above the face.
        var dropped = DropAt(face.Center with { Y = face.Max.Y + board.Owner.Rect.OnScreen().Height / 2 + 6 });
        view.App.Seconds(2);
        Assert.Equal((dropped, dropped), (board.Owner.Rect.Position, board.WantedPosition));

        dropped = DropAt(face.Center);
        Assert.False(FacesOnScreen.FindBare().Single().Overlaps(board.Owner.Rect.OnScreen()), "It covers the face.");
        Assert.Equal(dropped, board.WantedPosition);
        Assert.Equal(dropped, board.Message.Pos);

        Vector2 DropAt(Vector2 middle)
        {
            var grip = board.Owner.Find("Grip")!.Rect.OnScreen().Center;
            view.App.Drag(grip, grip + middle - board.Owner.Rect.OnScreen().Center);
            return board.Owner.Rect.Position;
        }
    }

    [Fact]
    public void Its_owner_may_drop_it_on_a_button_but_it_leaves_those_free_that_lie_there_in_a_window_of_another_size()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        var button = MakeButton(new Vector2(0, -200)); // below the face
        board.ToggleWhiteBoard();
        board.InputField.Text = "Over here";
        view.App.Seconds(2);
        var grip = board.Owner.Find("Grip")!.Rect.OnScreen().Center;
        view.App.Drag(grip, grip + button.Rect.OnScreen().Center - board.Owner.Rect.OnScreen().Center);
        view.App.Seconds(2);
        Assert.True(button.Rect.OnScreen().Overlaps(board.Owner.Rect.OnScreen()), "It has left its place.");

        App.Screen.SetSize(App.Screen.Width, App.Screen.Height * 9 / 10);
        view.App.Seconds(2);
        Assert.False(button.Rect.OnScreen().Overlaps(board.Owner.Rect.OnScreen()), "It covers the button.");
    }

    [Fact]
    public void In_a_narrow_window_it_leaves_the_place_of_gift_banners_free()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<LiveWhiteBoardView>(view, "WhiteBoard");
        board.ToggleWhiteBoard();
        board.InputField.Text = "Over here";
        view.App.Seconds(2);
        var banners = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Gifts/GiftHighlightLane")!.Create(board.Owner.Parent!);
        var lanes = banners.Require<GiftHighlightUiToolKitLayerView>();
        view.App.Frames();
        banners.Rect.Position += board.Owner.Rect.OnScreen().Center - lanes.UsualLaneOnScreen.Center;
        Assert.True(lanes.UsualLaneOnScreen.Overlaps(board.Owner.Rect.OnScreen()));
        view.App.Seconds(2);
        Assert.False(lanes.UsualLaneOnScreen.Overlaps(board.Owner.Rect.OnScreen()));
    }

    [Fact]
    public void Viewers_see_it_where_its_owner_has_put_it_unless_it_would_hide_hair_or_a_hat()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        var wanted = new Vector2(0, -200);
        board.SetMessageReceiver(new LiveWhiteBoardMessage(wanted, "Over here"));
        view.App.Seconds(2);
        Assert.Equal(board.WantedPosition, board.Owner.Rect.Position);

        // Over the hair, right above the face.
        var face = FacesOnScreen.FindBare().Single();
        var area = board.Owner.Rect.OnScreen();
        var way = face.Center with { Y = face.Max.Y + area.Height / 2 + 6 } - area.Center;
        var window = board.Owner.Parent!.Rect;
        board.SetMessageReceiver(new LiveWhiteBoardMessage(wanted + way * window.Area.Width / window.OnScreen().Width, "Over here"));
        Assert.True(FacesOnScreen.Find().Single().Overlaps(board.Owner.Rect.OnScreen()));
        view.App.Seconds(2);
        // Hair sways a little behind its edge.
        Assert.False(FacesOnScreen.Find(withHats: true).Single().Overlaps(board.Owner.Rect.OnScreen(), -6), "It covers the hair.");
    }

    [Fact]
    public void Viewers_can_press_the_button_that_is_where_its_owner_has_put_it()
    {
        using var view = TestView.SignIn();
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        var button = MakeButton(new Vector2(0, -200)); // below the face
        var area = button.Rect.OnScreen();
        var window = board.Owner.Parent!.Rect;
        var way = area.Center - window.OnScreen().Center;
        board.SetMessageReceiver(new LiveWhiteBoardMessage(way * window.Area.Width / window.OnScreen().Width, "Over here"));
        view.App.Seconds(4);
        var place = board.Owner.Rect.OnScreen();
        Assert.False(area.Overlaps(place), "It covers the button.");

        // A gift's button comes behind it, and goes soon.
        button.Rect.SizeDelta = new Vector2(2000, 2000);
        Assert.True(button.Rect.OnScreen().Overlaps(place));
        view.App.Seconds(2);
        Assert.Equal(place, board.Owner.Rect.OnScreen());
        button.DestroyNow();
        view.App.Seconds(2);
        Assert.Equal(place, board.Owner.Rect.OnScreen());
    }

    [Fact]
    public void A_board_that_was_too_large_for_its_place_gets_its_usual_size_back_with_a_shorter_text()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(1280, 800);
        var board = OpenBoard<ReceivedWhiteBoardView>(view, "ReceivedWhiteBoard");
        board.SetMessageReceiver(new LiveWhiteBoardMessage(new Vector2(0, -200), "One\nTwo\nThree\nFour\nFive\nSix"));
        var usual = board.Owner.LocalScale;
        // Only a strip below the face stays free, which is lower than the board.
        var strip = board.Owner.Rect.SizeDelta.Y * usual.Y * 0.9f;
        var controls = new SceneObject("Controls").Add<Canvas>();
        controls.Layer = UiLayer.Controls;
        foreach (var side in (int[])[-1, 1])
        {
            var button = new SceneObject("Button", controls.Owner).Add<Button>().Owner;
            button.Rect.SizeDelta = new Vector2(2000, 1000);
            button.Rect.Position = new Vector2(0, -200 + side * (500 + strip / 2));
        }
        view.App.Seconds(2);
        Assert.True(board.Owner.LocalScale.X < usual.X, "It has not become smaller.");

        board.SetMessageReceiver(new LiveWhiteBoardMessage(new Vector2(0, -200), "One"));
        view.App.Seconds(2);
        Assert.Equal(usual, board.Owner.LocalScale);
    }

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

    private static SceneObject MakeButton(Vector2 position)
    {
        var controls = new SceneObject("Controls").Add<Canvas>();
        controls.Layer = UiLayer.Controls;
        var button = new SceneObject("Button", controls.Owner).Add<Button>().Owner;
        button.Rect.SizeDelta = new Vector2(44, 44);
        button.Rect.Position = position;
        return button;
    }

    private static T OpenBoard<T>(TestView view, string template)
        where T : WhiteBoardView
    {
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        var avatar = App.Scene.GetAll<AvatarModerator>().Single(static avatar => avatar.AvatarType == AvatarType.Local);
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView != null));
        var canvas = new SceneObject("Canvas").Add<Canvas>().Owner;
        var board = App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/" + template)!.Create(canvas).Require<T>();
        view.App.Frames();
        return board;
    }
}
