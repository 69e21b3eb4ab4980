/*
 * Runs the avatar stage inside a test app and checks where the camera, the avatars and the
 * viewers' picture end up. A test opens a view, usually adds a main camera, calls ResetAvatar to
 * build the stage, then changes a state such as the closet category, the guests or the screen
 * size. Results are read back from the shared scene, so time has to pass through view.App (Frames,
 * Seconds, Finish) wherever a change is animated or loaded. The view is held in a using variable
 * and goes away with its test.
 */
using Engine;

namespace Tesmira.Features;

/// <summary>
/// Tests that put media on air begin with TestView.SignIn, the others partly with a plain TestView.
/// Depths read the same throughout: camera Z grows towards the avatar, so 0.2 is a close view and
/// -3.2 a distant one.
/// </summary>
public sealed class AvatarWindowTests
{
    [Fact]
    public void Fingers_turn_the_avatar_and_zoom_within_limits_but_not_through_the_interface()
    {
        using var view = new TestView();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        // Two resets in a row make sure that a restart replaces or reuses the window; Single below
        // throws if a second zoomer is left over.
        view.Router.ResetAvatar();
        view.Router.ResetAvatar();
        view.App.Frames();
        var zoomer = Engine.App.Scene.GetAll<CameraZoomer>().Single(); // the window is there once, however often it is restarted
        Assert.Equal(0.2f, camera.Owner.LocalPosition.Z, 0.001f);
        view.Get<AvatarGesture>().EnableZoom.Value = true;

        var middle = new Vector2(App.Screen.Width, App.Screen.Height) / 2;
        // The fingers close from 200 to 40, which sends the camera back. Six pinches push it
        // against the far limit, so a missing limit would show as a depth beyond -3.2.
        for (var i = 0; i < 6; i++)
            view.App.Finish(AppDriver.PinchAsync(middle, 200, 40, 0.1f));
        Assert.Equal(-3.2f, camera.Owner.LocalPosition.Z, 0.02f);
        // The opposite pinch brings the camera forward again, and the near limit is the depth at
        // which it started.
        for (var i = 0; i < 6; i++)
            view.App.Finish(AppDriver.PinchAsync(middle, 40, 200, 0.1f));
        Assert.Equal(0.2f, camera.Owner.LocalPosition.Z, 0.02f);

        var aside = new Vector2(App.Screen.Width * 0.45f, 0);
        // Each drag covers nine tenths of the screen width from left to right. Five of them would
        // turn the avatar far past the limit, so the exact -175 shows that the angle is clamped.
        for (var i = 0; i < 5; i++)
            view.App.Drag(middle - aside, middle + aside);
        Assert.Equal(-175, zoomer.AvatarRotationY.CurrentValue);

        // The panel has the size of the screen and can be hit, so it lies under the whole path of
        // the next drag.
        new SceneObject("Panel", new SceneObject("Canvas").Add<Canvas>().Owner).Add<HitArea>().Owner.Rect.SetSize(middle * 2);
        view.App.Frames();
        // This drag goes the other way on purpose. Another one to the right would leave -175 at
        // its limit even if the panel let it through.
        view.App.Drag(middle + aside, middle - aside);
        Assert.Equal(-175, zoomer.AvatarRotationY.CurrentValue);
        view.Router.ResetAvatar();
        // The reset also takes back a turn made by hand, and does so at once, without a frame in
        // between.
        Assert.Equal(0, zoomer.AvatarRotationY.CurrentValue);
    }

    [Fact]
    public void The_camera_goes_to_what_the_closet_dresses_and_keeps_the_zoom_while_that_stays_the_same()
    {
        using var view = new TestView();
        var camera = new SceneObject("Camera");
        camera.Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        view.App.Frames();
        var category = view.Get<ClosetStatus>().DisplayedCategory;
        foreach (
            var (shown, z, looksDown) in new[]
            {
                (PartsSetCategory.Tops, -3.2f, false),
                (PartsSetCategory.Shoes, -1.5f, true),
                (PartsSetCategory.Hair, 0.2f, false),
            }
        )
        {
            // No frame runs before the checks, so the camera has to be in place as soon as the
            // value is set.
            category.Value = shown;
            Assert.Equal(z, camera.LocalPosition.Z, 0.1f);
            // A positive X angle tilts the camera down. Shoes must give more than 5 degrees, the
            // other two categories no more than that.
            Assert.Equal(looksDown, camera.LocalAngles.X > 5);
        }

        // Hair has left the camera at 0.2. This pinch moves it back, which gives the change to
        // Eyes a distance of the user's own to keep.
        view.App.Finish(AppDriver.PinchAsync(new Vector2(App.Screen.Width, App.Screen.Height) / 2, 200, 100, 0.1f));
        category.Value = PartsSetCategory.Eyes;
        // The range leaves out 0.2, where Hair began. A camera that forgot the pinch on the way
        // from Hair to Eyes would fail here.
        Assert.InRange(camera.LocalPosition.Z, -3.3f, -0.5f);
        // None ends the dressing and with it the user's zoom, so the camera is exactly at its
        // first depth again.
        category.Value = PartsSetCategory.None;
        Assert.Equal(0.2f, camera.LocalPosition.Z, 0.001f);
    }

    [Fact]
    public void A_gacha_reveal_is_filmed_from_the_front_whatever_closet_page_is_open()
    {
        using var view = new TestView();
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        var turn = App.Scene.Get<CameraZoomer>()!.AvatarRotationY;
        view.Get<ClosetStatus>().DisplayedCategory.Value = PartsSetCategory.AccessoryBody;
        // The avatar turns over time, so the angle is read after the turn has had two seconds to
        // end.
        view.App.Seconds(2);
        Assert.Equal(175, turn.CurrentValue);
        // The category stays AccessoryBody, which asks for 175 degrees. The reveal has to win over
        // it for the angle to become 0.
        view.Get<LiveGifts>().IsRevealing = true;
        view.App.Seconds(2);
        Assert.Equal(0, turn.CurrentValue);
    }

    [Theory]
    [InlineData(1280, 800)]
    [InlineData(2560, 1080)]
    public void Whoever_is_live_alone_has_no_empty_upper_quarter_in_a_wide_window(int width, int height)
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(width, height);
        new SceneObject("Camera").Add<Camera>().Main = true;
        // ResetAvatar returns a stream, and waiting for its first value makes sure that the stage
        // is ready before the live begins.
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        view.Get<LiveService>().SetOnAirMedia(new Media());
        view.App.Seconds(2);
        var face = FacesOnScreen.Find().Single();
        // Y counts from the bottom of the screen. In a window 800 high the top of the face must
        // lie between 576 and 656, so a face cut off at the top fails as well as one too low.
        Assert.InRange(face.Max.Y / height, 0.72f, 0.82f);
    }

    [Theory]
    [InlineData(540, 960, 1)]
    [InlineData(400, 1000, 1)]
    [InlineData(400, 1000, 2)]
    public void However_narrow_the_window_it_cuts_off_neither_the_owner_nor_their_guests(int width, int height, int guests)
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(width, height);
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        camera.FieldOfView = 38;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        // Repeat evaluates its argument once, so two guests are the same user listed twice; here
        // their number matters, not who they are.
        live.CollabUsers = [.. Enumerable.Repeat(new CollabUser(), guests)];
        view.App.Seconds(1);
        // The two points are fixed places at the depth of the avatars, 0.48 to either side of the
        // middle, and not read from a body. At 400 by 1000 the picture is narrower for its height
        // than at 540 by 960, so the camera has to stand farther back to hold them.
        foreach (var elbow in new[] { -0.48f, 0.48f })
            Assert.True(camera.IsInPicture(camera.ToScreen(new Vector3(elbow, 1.2f, CameraZoomer.AvatarZ))));
    }

    [Theory]
    [InlineData(1000, 940)]
    [InlineData(1024, 768)]
    [InlineData(1280, 800)]
    public void Guests_farther_out_stand_beside_the_comments_of_a_wide_window(int width, int height)
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(width, height);
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        camera.FieldOfView = 38;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        live.CollabUsers = [new("ann"), new("ben"), new("eva")];
        // The row below is computed from the depth of the camera, so the camera must have come to
        // rest first.
        view.App.Seconds(2);
        // GetRow takes the distance between camera and avatars, not the camera's own depth, hence
        // the subtraction.
        var (left, right) = CollabHelper.GetRow(3, CameraZoomer.AvatarZ - camera.Owner.LocalPosition.Z);
        foreach (var face in new[] { left, right })
            Assert.InRange(
                camera.ToScreen(new Vector3(face, 1.2f, CameraZoomer.AvatarZ)).X,
                (LiveLayout.LeftSideWidth + 20) * LiveLayout.PixelsPerUnit,
                width
            );
    }

    [Theory]
    [InlineData(1060, 1000, 0, 1)]
    [InlineData(1060, 1000, 2, 1)]
    [InlineData(840, 900, 2, 0.8f)]
    public void A_sheet_in_a_nearly_square_window_leaves_people_large_and_as_high_as_they_were(int width, int height, int guests, float size)
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(width, height);
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        live.CollabUsers = [.. new[] { "ann", "ben" }.Take(guests).Select(id => new CollabUser(id))];
        view.App.Seconds(2);
        // Measured before the sheet opens, because the checks below compare the face with itself
        // and not with fixed sizes.
        var before = FacesOnScreen.FindBare().Single();

        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        // Activating BottomMenu is what opens the sheet. The overlay is made through the
        // container, so its components get their services from this view.
        view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Overlay")!, canvas.Owner).Find("BottomMenu")!.Active =
            true;
        view.App.Seconds(2);
        var face = FacesOnScreen.FindBare().Single();
        // The face must both end left of the side panel and have moved left. The second condition
        // rules out a face that was clear of the panel from the start.
        Assert.True(face.Max.X < StageArea.SidePanelLeft && face.X < before.X);
        // The size is the least share of the former height that must remain. With 0.8 the face may
        // shrink to 0.79 of it, with 1 only to 0.99, and it may not grow by more than a hundredth.
        Assert.InRange(face.Height / before.Height, size - 0.01f, 1.01f);
        // Compared as shares of the window's height: 0.05 allows a shift of 50 pixels at 1000, or
        // 45 at 900.
        Assert.Equal(before.Max.Y / height, face.Max.Y / height, 0.05f);
    }

    [Fact]
    public void Gifts_find_their_places_in_the_picture_that_a_game_shows_beside_a_panel()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(1060, 1000);
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        view.Get<LiveService>().SetOnAirMedia(new Media());
        var canvas = new SceneObject("Canvas").Add<Canvas>();
        canvas.ReferenceSize = new Vector2(375, 667);
        view.Get<Container>().Instantiate(App.Assets.Load<ObjectTemplate>("Tesmira/Prefabs/Live/Overlay")!, canvas.Owner).Find("BottomMenu")!.Active =
            true;
        var lens = Engine.App.Scene.GetAll<StageLens>().Single();
        // The lens keeps the width of the picture from here on, as the test needs for the
        // comparison of its left edge with that of the screen.
        lens.KeepsWidth = true;
        // The avatar is put off the middle, so the face clears the panel below only if the picture
        // takes this shift into account.
        FacesOnScreen.FindAvatars().Single().Owner.Position += 0.6f * Vector3.UnitX;
        view.App.Seconds(2);
        Assert.True(FacesOnScreen.Find().Single().Max.X < StageArea.SidePanelLeft);
        var picture = lens.PictureAt(0);
        // The left edge of the picture is a place in the world. Projected at the depth of the
        // avatars it must fall on the left edge of the screen, give or take 2 pixels; otherwise
        // things placed by the picture would be off.
        var seen = camera.ToScreen(new Vector3(picture.X, picture.Center.Y, CameraZoomer.AvatarZ));
        Assert.Equal(0, seen.X, 2f);
    }

    [Fact]
    public void Beside_a_small_owner_the_faces_of_guests_stay_in_the_picture()
    {
        using var view = TestView.SignIn();
        var camera = new SceneObject("Camera");
        camera.Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        // The size changer is in the scene only once the stage is ready, and Single needs exactly
        // one, so this follows the wait for ResetAvatar.
        Engine.App.Scene.GetAll<BodySizeChanger>().Single().ApplyBodySize(0, Original.F001);
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        view.App.Frames(2);
        // The height for the small owner alone is the base for the next check.
        var alone = camera.LocalPosition.Y;
        live.CollabUsers = [new CollabUser()];
        view.App.Frames(2);
        // The camera has to rise by at least 0.15 for a taller guest, but not above 1.4.
        Assert.InRange(camera.LocalPosition.Y, alone + 0.15f, 1.4f);

        // A second guest stands behind the others, higher than they do, and below the title.
        live.CollabUsers = [new CollabUser(), new CollabUser()];
        view.App.Seconds(1);
        var subject = Engine.App.Scene.GetAll<StageLens>().Single().Subject!.Value;
        // Half the height added to the centre gives the upper edge of what the lens films. A
        // subject centred at 1.5 and 1.6 high would end at 2.3, within the range.
        Assert.InRange(subject.Center.Y + subject.Size.Y / 2, 2.1f, 2.5f);
    }

    [Fact]
    public void A_guest_comes_into_the_picture_however_near_the_owner_has_zoomed()
    {
        using var view = TestView.SignIn();
        var camera = new SceneObject("Camera");
        camera.Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        view.App.Frames(2);
        // Kept as the depth to which the camera must come back when the guest arrives.
        var usual = camera.LocalPosition.Z;
        view.App.Finish(AppDriver.PinchAsync(new Vector2(App.Screen.Width, App.Screen.Height) / 2, 40, 200, 0.1f));
        // Shows that the pinch has worked: the camera is at least 0.5 nearer than usual. Without
        // this the last check would pass even if zooming did nothing.
        Assert.InRange(camera.LocalPosition.Z, usual + 0.5f, 0.3f);

        live.CollabUsers = [new CollabUser()];
        view.App.Seconds(1);
        // The guest overrides the owner's zoom altogether; the depth is the usual one to within
        // 0.01, not merely somewhat farther away.
        Assert.Equal(usual, camera.LocalPosition.Z, 0.01f);
    }

    [Fact]
    public void What_the_closet_dresses_stands_in_the_part_of_the_screen_that_the_window_leaves_free()
    {
        using var view = new TestView();
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        view.Router.ResetAvatar();
        var area = new SceneObject("Area", new SceneObject("Canvas").Add<Canvas>().Owner).Add<StageArea>().Owner.Rect;
        // The free part is a third of the screen in both directions and is moved by a quarter of
        // its height, so a camera that simply centres its subject on the screen would miss it.
        area.SetSize(new Vector2(App.Screen.Width, App.Screen.Height) / 3);
        area.Position = new Vector2(0, App.Screen.Height / 4f);
        foreach (
            var (category, height) in new[]
            {
                (PartsSetCategory.Shoes, 0.1f),
                (PartsSetCategory.Bottoms, 0.6f),
                (PartsSetCategory.SetClothes, 0.05f),
                (PartsSetCategory.SetClothes, 1.4f),
                (PartsSetCategory.Hair, 1.4f),
            }
        )
        {
            view.Get<ClosetStatus>().DisplayedCategory.Value = category;
            view.App.Seconds(1);
            var position = new Vector3(0, height, 1.4f);
            var seen = camera.ToScreen(position);
            Assert.True(area.OnScreen().Contains(new Vector2(seen.X, seen.Y)), $"{category} at {seen} is not in {area.OnScreen()}.");
            // Turning the screen point back into a place must give the start again. This guards
            // ToWorld against ignoring the shift that ToScreen applies for the free area.
            Assert.Equal(0, Vector3.Distance(position, camera.ToWorld(seen)), 0.01f);
        }
    }

    [Fact]
    public void The_avatar_follows_the_look_that_the_user_selects()
    {
        using var view = TestView.SignIn();
        view.Router.ResetAvatar();
        var avatar = Engine.App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local);
        // The first look has to be there before another is selected, or the later wait could not
        // show a change. The view is null until it has loaded.
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView?.Original == Original.F001));

        var looks = view.Get<UserAvatarService>();
        Assert.True(view.App.Finish(looks.SelectAvatarAsync(1, default)).Ok);
        view.App.Finish(looks.FetchUserAvatarsAsync(default));
        // Loading takes an unknown number of frames, so the test waits for the state itself
        // instead of a fixed time.
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView?.Original == Original.M001));
    }

    [Theory]
    [InlineData("avatar/list")]
    [InlineData("avatar/master")]
    public void The_avatar_appears_as_soon_as_the_servers_answer_again(string refused)
    {
        using var view = TestView.SignIn();
        // The fault is set before the reset, so already the first request for the avatar is
        // refused.
        view.Servers.Command($"fault {refused}=500");
        view.Router.ResetAvatar();
        var avatar = Engine.App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local);
        view.App.Seconds(12);
        Assert.Null(avatar.CharacterView);
        // Nothing calls ResetAvatar again after this. The avatar can appear only if the app keeps
        // trying by itself.
        view.Servers.Command("well");
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView is not null));
    }

    [Fact]
    public void A_fatal_error_while_the_avatar_loads_is_shown_instead_of_closing_the_view()
    {
        using var view = TestView.SignIn();
        var refusal = ServerErrorCode.CreateServerErrorCode(ServerErrorCode.ErrorType.Upgrade, ServerErrorCode.ErrorCode.UnAllowAssetVersion);
        // The test server takes the code as eight hexadecimal digits after 0x, built from the same
        // type and code that the app reads.
        view.Servers.Command($"fault avatar/list=0x{refusal:X8}");
        view.Router.MarkAsOpen();
        view.Router.ResetAvatar();
        view.App.Finish(App.Frame.Until(static () => ScreenTouchBlock.IsAnyOpen));
        // Another second gives a close that comes after the message time to happen, so the next
        // check would notice it.
        view.App.Seconds(1);
        Assert.Equal((true, false), (ScreenTouchBlock.IsAnyOpen, view.Router.IsCloseState));
    }

    [Fact]
    public void Viewers_get_the_look_in_which_a_live_begins()
    {
        using var view = TestView.SignIn();
        view.Router.ResetAvatar();
        var looks = view.Get<UserAvatarService>();
        // The live must begin with a known look, so the current avatar is awaited before
        // StartLiveAsync.
        view.App.Finish(App.Frame.Until(() => looks.GetCurrentUserAvatar() is not null));
        view.App.Finish(view.Get<LivePlayController>().StartLiveAsync(new MediaCreatePost("Hello"), false, "", false, null, default));
        view.App.Frames(2);
        // Build takes the state that the sync service holds for the user's own id after two
        // frames, which is what viewers would start from.
        var track = view.Get<SarnetMotionSyncService>().GetAvatarMotionTrackBuilder(view.Get<AppDataHolder>().PumloId)!.Build();
        Assert.NotNull(track.CurrentAvatar);
    }

    [Fact]
    public void A_live_can_end_while_a_guest_is_on_the_way_to_the_stage()
    {
        using var view = TestView.SignIn();
        view.Router.ResetAvatar();
        var live = view.Get<LivePlayController>();
        view.App.Finish(live.StartLiveAsync(new MediaCreatePost("Hello"), false, "", false, null, default));
        // Holding the lock stands for a guest who is still walking. The variable keeps it until
        // the test ends, so StopLiveAsync must finish without getting the lock; if it waited for
        // it, the 20 seconds would run out.
        using var busy = view.App.Finish(view.Get<CollabHelperService>().CollabHelper!.LockAsync(default));
        view.App.Finish(view.Get<LiveViewModel>().StopLiveAsync(), withinSeconds: 20);
        Assert.False(live.OnAir.CurrentValue);
    }

    [Fact]
    public void The_camera_stands_before_the_middle_of_the_stage_after_a_closet_on_air_and_after_the_live()
    {
        using var view = TestView.SignIn();
        var camera = new SceneObject("Camera");
        camera.Add<Camera>().Main = true;
        view.Router.ResetAvatar();
        view.App.Finish(view.Get<LivePlayController>().StartLiveAsync(new MediaCreatePost("Hello"), false, "", false, null, default));
        // The owner has made way for a guest.
        Engine.App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local).Owner.LocalPosition = new Vector3(
            0.21f,
            0,
            0
        );
        // The closet on air films the owner, who stands 0.21 aside, so the camera follows them
        // there while the viewers' place stays at 0.
        view.Get<LiveClosetStatus>().IsOpen.Value = true;
        // The absolute value accepts either side, so the check is about the distance from the
        // middle.
        Assert.Equal(0.21f, Math.Abs(camera.LocalPosition.X), 0.001f);
        // Viewers see the guest, too.
        Assert.Equal(0, Engine.App.Scene.Get<CameraZoomer>()!.PlaceForViewers(camera).X, 0.001f);
        // The owner still stands aside. The camera has to return to the middle of the stage and
        // not to the owner.
        view.Get<LiveClosetStatus>().IsOpen.Value = false;
        Assert.Equal(0, camera.LocalPosition.X, 0.001f);
        // Also what is sent must be centred: Single expects one camera in the track, and its X
        // must be 0.
        var sent = view.Get<ElasticMotionSyncService>().GetCurrentCameraTrackBuilder()!.Build();
        Assert.Equal(0, sent.CameraList.Single().Position.X, 0.001f);

        // Games have cameras of their own. A status names game 0 while there is none.
        var lens = Engine.App.Scene.GetAll<StageLens>().Single();
        // A game with an id other than 0 takes the subject from the lens. The status with the
        // default id, set next, must give it back.
        view.Get<LiveService>().SetPlayingLiveGame(new LiveGame { GameId = 2 });
        Assert.Null(lens.Subject);
        view.Get<LiveService>().SetPlayingLiveGame(new LiveGame());
        Assert.NotNull(lens.Subject);

        // The live ends before the owner is back in the middle.
        view.App.Finish(view.Get<LivePlayController>().StopLiveAsync(default));
        // The owner has not been moved since 0.21 was set, so a camera or a subject that followed
        // them would be off the middle here.
        Assert.Equal(0, camera.LocalPosition.X, 0.001f);
        Assert.Equal(0, lens.Subject!.Value.Center.X, 0.001f);
    }

    /// <summary>
    /// The rows give the owner's camera depth and the one sent to viewers. They agree in a narrow
    /// window and without guests. In a wide one with a guest, 0.2 becomes -1.2, because narrow
    /// screens need more distance, while an owner's camera at 1 gives 0.215.
    /// </summary>
    [Theory]
    [InlineData(540, 1, 0.2f, 0.2f)]
    [InlineData(1600, 0, 0.2f, 0.2f)]
    [InlineData(1600, 1, 0.2f, -1.2f)]
    [InlineData(1600, 1, 1, 0.215f)]
    public void A_wide_window_sends_its_camera_from_where_narrow_ones_see_the_same_guests(int width, int guests, float near, float sent)
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(width, 960);
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Main = true;
        view.Router.ResetAvatar();
        var live = view.Get<LiveService>();
        live.SetOnAirMedia(new Media());
        live.CollabUsers = [.. Enumerable.Range(0, guests).Select(static index => new CollabUser($"guest{index}"))];
        var avatar = App.Scene.GetAll<AvatarModerator>().Single(static avatar => avatar.AvatarType == AvatarType.Local);
        // The bones used below belong to the character view, so it has to be loaded first.
        view.App.Finish(App.Frame.Until(() => avatar.CharacterView != null));
        view.App.Seconds(1);
        // The camera is placed by hand after everything has settled, and no frame follows, so
        // nothing can move it before the place is computed.
        camera.Owner.LocalPosition = new Vector3(0, 1.2f, near);
        camera.Owner.LocalRotation = Quaternion.Identity;
        var zoomer = App.Scene.Get<CameraZoomer>()!;
        var place = zoomer.PlaceForViewers(camera.Owner);
        Assert.Equal(sent, place.Z, 0.01);

        // The picture doesn't nod with the avatar.
        avatar.CharacterView.GetTransform(Bone.Head)!.Position -= new Vector3(0, 0.2f, 0);
        // Exact equality: lowering the head by 0.2 must not change the place in the least.
        Assert.Equal(place, zoomer.PlaceForViewers(camera.Owner));

        // But a hat that is given counts at once, wherever the viewers' picture is not the owner's.
        var hat = new SceneObject("Hat", avatar.CharacterView.GetTransform(Bone.Head));
        using var worn = ((CharacterView)avatar.CharacterView!).WearOnHead(hat, HeadwearRank.Gift);
        // In the first two rows near equals sent, so viewers share the owner's picture and the hat
        // must change nothing. In the other two the place must differ at once, without a frame in
        // between.
        Assert.Equal(near == sent, place == zoomer.PlaceForViewers(camera.Owner));
    }

    [Fact]
    public void One_tap_hides_the_interface_but_a_double_tap_or_a_tap_on_a_control_does_not()
    {
        using var view = new TestView();
        view.Router.ResetAvatar();
        view.App.Frames();
        var gesture = view.Get<AvatarGesture>();
        var doubles = 0;
        gesture.ScreenConsecutiveTapEvent.Subscribe(_ => doubles++);
        var middle = new Vector2(App.Screen.Width, App.Screen.Height) / 2;
        view.App.Tap(middle);
        // While double taps are not enabled there is nothing to wait for, so the tap takes effect
        // immediately.
        Assert.True(gesture.ShouldUiHidden.Value);

        gesture.DoubleTapEnabled.Value = true;
        view.App.Tap(middle);
        // The pause of 0.2 seconds is short enough for both taps to count as one double tap. It is
        // counted once and leaves the interface hidden.
        view.App.Seconds(0.2f);
        view.App.Tap(middle);
        view.App.Seconds(1);
        Assert.Equal((1, true), (doubles, gesture.ShouldUiHidden.Value));
        view.App.Tap(middle);
        // With double taps enabled a tap must first wait for a possible second one. The state is
        // therefore unchanged right after the tap and has switched half a second later.
        Assert.True(gesture.ShouldUiHidden.Value);
        view.App.Seconds(0.5f);
        Assert.False(gesture.ShouldUiHidden.Value);

        gesture.DoubleTapEnabled.Value = false;
        // Plays the part of a control that was hit: it cancels the toggle from within the raw tap
        // event, before the tap could take effect.
        gesture.RawScreenTapEvent.Subscribe(_ => gesture.RequestToggleCancel.OnNext(Unit.Default));
        view.App.Tap(middle);
        Assert.False(gesture.ShouldUiHidden.Value);
    }

    [Fact]
    public void On_air_the_old_picture_stays_until_somebody_is_in_the_new_scene()
    {
        using var view = TestView.SignIn();
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        view.Get<LiveService>().SetOnAirMedia(new Media());
        view.App.Seconds(1);
        view.Get<MainCameraService>().NotifySceneChange();
        // These avatars take the stage but nobody of them is there to be seen, so the old picture
        // must outlast the three seconds.
        var world = view.Get<AvatarManagerService>().Register(new OwnAvatars());
        view.App.Seconds(3);
        var picture = AppDriver.FindVisible("OldScene").Require<TextureImage>();
        Assert.NotNull(picture.Texture);
        // Giving the stage back brings the usual avatar into the scene, and then the picture may
        // go.
        world.Dispose();
        view.App.Seconds(3);
        Assert.Null(Engine.App.Scene.Find("OldScene"));

        // A party game ends on the same stage. Its last picture would take up memory until the next change.
        view.Get<MainCameraService>().NotifySceneChange();
        view.App.Frames(2);
        // The component was kept from before, as OldScene can no longer be found by name. Its
        // texture must be released although a new change has just been announced.
        Assert.Null(picture.Texture);
    }

    [Fact]
    public void A_feature_with_avatars_of_its_own_takes_the_stage_and_gives_it_back()
    {
        using var view = new TestView();
        view.Router.ResetAvatar();
        view.App.Frames();
        var service = view.Get<AvatarManagerService>();
        var first = new OwnAvatars();
        var second = new OwnAvatars();
        var loader = Engine.App.Scene.GetAll<AvatarLoader>().First(loader => loader.AvatarType == AvatarType.Local);
        var former = service.Register(first);
        Assert.Equal((true, false), (service.DisableDefaultAvatarSystem.CurrentValue, loader.IsVisible));

        var present = service.Register(second);
        // The first registration is already superseded. Disposing of its handle late must not
        // bring back the default avatar while the second feature holds the stage.
        former.Dispose();
        Assert.Equal((true, false, false), (first.IsDisposed, second.IsDisposed, loader.IsVisible));
        present.Dispose();
        // Disposing of the handle gives the stage back but leaves the feature's avatars alone, so
        // they can be registered again below.
        Assert.Equal((false, true), (second.IsDisposed, loader.IsVisible));
        service.Register(second);
        view.Router.ResetAvatar();
        // A reset, unlike the handle, does dispose of the registered avatars as well.
        Assert.Equal((true, true), (second.IsDisposed, loader.IsVisible));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_live_from_other_streaming_software_shows_the_avatar_only_if_the_user_wants_it(bool isWanted)
    {
        using var view = new TestView();
        view.Router.ResetAvatar();
        view.App.Frames();
        // The preference is in place before the live switches to other software, so the switch
        // already finds the user's wish.
        view.Get<Preference>().SetBool(PreferenceKey.CustomRtmpShowAvatar, isWanted);
        view.Get<LiveService>().CustomRtmp.Value = true;
        view.App.Frames(2);
        Assert.Equal(isWanted, Engine.App.Scene.GetAll<AvatarLoader>().First(loader => loader.AvatarType == AvatarType.Local).IsVisible);
    }

    [Fact]
    public void After_a_party_game_an_owner_without_guests_stands_where_they_stood()
    {
        using var view = TestView.SignIn();
        var camera = new SceneObject("Camera");
        camera.Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        view.App.Seconds(1);
        var me = view.Get<AppDataHolder>().PumloId;
        var stage = view.Get<CollabHelperService>().CollabHelper!;
        var owner = Engine.App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local).Owner;
        // An update without guests brings the stage to its normal state, from which the camera's
        // place is then recorded.
        stage.Update(me, []);
        view.App.Seconds(1);
        var before = camera.LocalPosition;

        // What a game asks for when it begins, and when it ends.
        stage.SetCustomTransforms([new(0.15f, 0, -0.15f), default, default, default], new Vector3[4], 0.5f, ignorePosY: false);
        stage.SetCameraPosition(new Vector3(0, 1.5f, -3.2f), 0.5f);
        stage.Update(me, []);
        // The lock is granted once the walk is over, so taking and releasing it at once is a way
        // to wait for the stage.
        view.App.Finish(stage.LockAsync(default)).Dispose();
        Assert.Equal(0.15f, owner.LocalPosition.X, 0.001f);
        stage.ResetCustomTransforms(0.5f);
        stage.ResetCameraToCollabDefault();
        stage.Update(me, []);
        var farthest = 0f;
        // Follows the owner's X through the walk back. The check of the largest value allows 0.16,
        // so a step outwards from 0.15 before the return would be caught although the final place
        // is right.
        using var watching = Engine.App.Frame.Watch(() => owner.LocalPosition.X).Subscribe(x => farthest = Math.Max(farthest, x));
        view.App.Finish(stage.LockAsync(default)).Dispose();
        view.App.Seconds(1);
        Assert.InRange(farthest, 0, 0.16f);
        Assert.Equal(0, owner.LocalPosition.X, 0.001f);
        Assert.Equal(before.Z, camera.LocalPosition.Z, 0.001f);

        // A room can take the stage over while everybody still walks.
        stage.SetCustomTransforms([new(0.15f, 0, -0.15f), default, default, default], new Vector3[4], 0.5f, ignorePosY: false);
        // The walk takes 0.5 seconds, so after 0.2 the owner is still on the way when Setup comes.
        view.App.Seconds(0.2f);
        stage.Setup(me);
        view.App.Seconds(1);
        // The interrupted walk must not go on to 0.15 after Setup.
        Assert.Equal(0, owner.LocalPosition.X, 0.001f);
    }

    [Fact]
    public void Guests_behind_others_step_beside_them_when_the_window_becomes_wide()
    {
        using var view = TestView.SignIn();
        App.Screen.SetSize(540, 960);
        new SceneObject("Camera").Add<Camera>().Main = true;
        view.App.Finish(view.Router.ResetAvatar().FirstAsync());
        var stage = view.Get<CollabHelperService>().CollabHelper!;
        stage.Update(view.Get<AppDataHolder>().PumloId, [new("ann"), new("ben"), new("eva")]);
        view.App.Finish(stage.LockAsync(default), withinSeconds: 20).Dispose();
        // Index 2 is the second of the three guests, as index 0 is the owner's.
        var ben = stage.GetAvatarLayout().Get(2).Moderator.Owner;
        Assert.Equal(0.4f, ben.LocalPosition.X);

        App.Screen.SetSize(1280, 800);
        view.App.Seconds(0.3f);
        // After 0.3 seconds the guest is between the old 0.4 and the new 0.7, which shows a walk
        // and not a jump.
        Assert.InRange(ben.LocalPosition.X, 0.41f, 0.6f);
        view.App.Seconds(1);
        Assert.Equal(0.7f, ben.LocalPosition.X, 0.001f);

        // In narrower ones, too, but nearer.
        App.Screen.SetSize(900, 960);
        view.App.Seconds(1);
        Assert.InRange(ben.LocalPosition.X, 0.5f, 0.6f);
        App.Screen.SetSize(640, 900);
        view.App.Seconds(1);
        // The step aside depends on the shape of the window: at a width of 0.56 of the height it
        // is 0.4, at 0.71 up to 0.45, at 0.94 between 0.5 and 0.6, and at 1.6 it is 0.7.
        Assert.InRange(ben.LocalPosition.X, 0.4f, 0.45f);

        App.Screen.SetSize(540, 960);
        view.App.Seconds(1);
        Assert.Equal(0.4f, ben.LocalPosition.X, 0.001f);
        // Back behind the others the guest must also stand raised, or those in front would hide
        // them.
        Assert.True(ben.LocalPosition.Y > 0.4f);
    }
}
