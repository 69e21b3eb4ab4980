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
        var controls = new SceneObject("Controls").Add<Canvas>();
        controls.Layer = UiLayer.Controls;
        var button = new SceneObject("GiftButton", controls.Owner).Add<Button>().Owner;
        button.Rect.SizeDelta = new Vector2(44, 44);
        button.Rect.Position = new Vector2(0, -200); // below the face
        var area = button.Rect.OnScreen();
        var window = board.Owner.Parent!.Rect;
        var way = area.Center - window.OnScreen().Center;
        board.SetMessageReceiver(new LiveWhiteBoardMessage(way * window.Area.Width / window.OnScreen().Width, "Over here"));
        view.App.Seconds(2);
        Assert.False(area.Overlaps(board.Owner.Rect.OnScreen()), "It covers the button.");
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
