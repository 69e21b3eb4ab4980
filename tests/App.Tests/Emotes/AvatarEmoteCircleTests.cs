/*
 * Drives the emote ring with a simulated finger and watches which slot the local avatar is asked
 * to play. Press holds a point until the ring opens and LetGo ends the touch, with moves in
 * between. One view serves a table of drags, the list of all emotes, a slot that changes during a
 * press, and a press on a button, so each stage must leave the ring closed for the next.
 */
using Engine;

namespace Tesmira.Features;

public sealed class AvatarEmoteCircleTests
{
    [Fact]
    public void A_long_press_opens_the_emote_ring_and_dragging_to_an_emote_plays_it()
    {
        using var view = TestView.SignIn();
        new SceneObject("Camera").Add<Camera>().Main = true;
        // Subscribed before the avatar is reset, since the update that follows could otherwise
        // pass unheard.
        var loaded = view.Get<AvatarEmoteService>().OnUpdated.FirstAsync();
        view.Router.ResetAvatar();
        view.App.Finish(loaded);
        view.App.Frames(2);
        // The ring is inactive until a press opens it, so the search has to include inactive
        // objects.
        var circle = Engine.App.Scene.Get<AvatarEmoteCircle>(inactiveToo: true)!;
        var played = new List<int>();
        Engine.App.Scene.Get<LocalAvatarSource>()!.OnPlayAvatarEmote().Subscribe(emote => played.Add(emote.AvatarEmoteContainer.SlotIndex));

        var screen = new Vector2(Engine.App.Screen.Width, Engine.App.Screen.Height);
        var middle = screen / 2;
        // Ways are counted in steps of a tenth of the screen's height. From the middle, the
        // diagonals reach slots 0 to 3 clockwise from the upper right, and 0.2 of a step is too
        // short to choose anything.
        var step = screen.Y * 0.1f;
        (Vector2 From, Vector2[] Ways, int? Plays)[] cases =
        [
            (middle, [new(1, 1)], 0),
            (middle, [new(1, -1)], 1),
            (middle, [new(-1, -1)], 2),
            (middle, [new(-1, 1)], 3),
            (middle, [new(1, 1), new(0.1f, 1)], 0),
            (middle, [new(0.2f, 0.2f)], null),
            (middle, [new(1, 1), default], null), // back to where it began
            (new(5, middle.Y), [default], null), // all emotes have room beside an edge
            (new(5, middle.Y), [new(0, 1)], 3),
            (new(5, middle.Y), [new(3, 1.5f)], 0),
        ];
        foreach (var (from, ways, plays) in cases)
        {
            played.Clear();
            Press(from);
            Assert.True(circle.Owner.Active);
            foreach (var way in ways)
                view.App.Finish(AppDriver.MoveAsync(from + way * step, 0.1f));
            LetGo();
            // A null in the table means that nothing may be played, so the list of played slots
            // must be empty.
            Assert.Equal(plays is { } place ? [place] : [], played);
            Assert.False(circle.Owner.Active);
        }

        // Straight down lies the list of all emotes, which closes when one is picked.
        Press(middle);
        view.App.Finish(AppDriver.MoveAsync(middle - new Vector2(0, step), 0.1f));
        LetGo();
        // The list opens with a delay. The wait ends when the emote is shown, and one more second
        // lets the list come to rest before the tap.
        view.App.Finish(Engine.App.Frame.Each(Stage.Update).FirstAsync(_ => AppDriver.Shows("GE0005_VSign")));
        view.App.Seconds(1);
        var picked = Engine.App.Scene.Get<LocalAvatarSource>()!.OnPlayAvatarEmote().FirstAsync();
        view.App.Tap("GE0005_VSign");
        Assert.Equal(1072, view.App.Finish(picked).AvatarEmoteContainer.AvatarEmote.PartsSetId);
        Assert.False(AppDriver.Shows("GE0005_VSign"));

        // What has just been put into a slot plays from it, though it is not loaded yet.
        var closet = view.Get<ClosetService>();
        var thumbsUp = closet.PartsSets.CurrentValue!.Single(static set => set.CodeName == "GE0007_ThumbsUp");
        picked = Engine.App.Scene.Get<LocalAvatarSource>()!.OnPlayAvatarEmote().FirstAsync();
        Press(middle);
        view.App.Finish(AppDriver.MoveAsync(middle + new Vector2(step), 0.1f));
        // The slot changes while the finger already points at it, so the emote must be taken when
        // the finger lifts and not when it arrived there.
        closet.SelectAvatarEmote(0, thumbsUp, withAnimation: false);
        LetGo();
        Assert.Equal(thumbsUp.Id, view.App.Finish(picked).AvatarEmoteContainer.AvatarEmote.PartsSetId);

        // Meanwhile the finger neither turned the avatar nor hid the interface.
        Assert.Equal(0, Engine.App.Scene.Get<CameraZoomer>()!.AvatarRotationY.CurrentValue);
        Assert.False(view.Get<AvatarGesture>().ShouldUiHidden.Value);

        // A hit area as large as the screen now lies under the finger. It takes the press, so the
        // ring must stay closed.
        new SceneObject("Button", new SceneObject("Canvas").Add<Canvas>().Owner).Add<HitArea>().Owner.Rect.SetSize(screen);
        view.App.Frames();
        Press(middle);
        Assert.False(circle.Owner.Active);
        LetGo();

        // Holding for another 0.3 seconds makes the touch a long press, which is what opens the
        // ring.
        void Press(Vector2 point)
        {
            view.App.Finish(AppDriver.HoldAsync(point));
            view.App.Seconds(0.3f);
        }

        void LetGo()
        {
            view.App.Finish(AppDriver.LetGoAsync());
            view.App.Seconds(0.2f);
        }
    }
}
