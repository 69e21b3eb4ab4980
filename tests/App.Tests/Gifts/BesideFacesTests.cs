/*
 * Checks that a text with BesideFaces moves away when it covers a face on the screen and otherwise
 * keeps its place. The view needs a main camera and a loaded avatar before a face can be found.
 */
using Tesmira.Avatars;

namespace Tesmira.Features;

public sealed class BesideFacesTests
{
    [Fact]
    public void A_text_beside_a_face_stays_and_one_over_it_moves_to_a_free_place_nearby()
    {
        using var view = TestView.SignIn();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        view.Router.ResetAvatar();
        var avatar = App.Scene.GetAll<AvatarModerator>().Single(static avatar => avatar.AvatarType == AvatarType.Local);
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView != null));
        view.App.Seconds(1);
        var face = FacesOnScreen.Find(withHats: true).Single();

        var canvas = new SceneObject("Canvas").Add<Canvas>().Owner;
        view.App.Frames();
        var over = AddText(canvas, face.Center);
        // The text is 20 high, so its upper edge is 50 below the face.
        var beside = AddText(canvas, new Vector2(face.Center.X, face.Min.Y - 60));
        var place = beside.Rect.Position;
        view.App.Seconds(1);

        // The avatar moves a little meanwhile, so the face is measured again.
        face = FacesOnScreen.Find(withHats: true).Single();
        Assert.False(over.Rect.OnScreen().Overlaps(face));
        Assert.True(Vector2.Distance(over.Rect.OnScreen().Center, face.Center) < face.Height + 60);
        Assert.Equal(place, beside.Rect.Position);
    }

    private static SceneObject AddText(SceneObject canvas, Vector2 onScreen)
    {
        var text = new SceneObject("Text", canvas);
        text.Rect.SizeDelta = new Vector2(60, 20);
        // FromScreen gives a point in the canvas's area, while Position counts from the centre of
        // that area.
        text.Rect.Position = canvas.Rect.FromScreen(onScreen) - canvas.Rect.Area.Center;
        text.Add<BesideFaces>();
        return text;
    }
}
