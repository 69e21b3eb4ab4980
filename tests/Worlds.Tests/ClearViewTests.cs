/*
 * Checks how ClearView, FadedThings and WorldCameraManager keep the sight of a player free, by
 * fading what is in the way or by moving the camera. A fading test hangs cubes below the shared
 * `_board`, places a camera and a player, calls `ClearView.Update`, lets the yard's app run on,
 * and then reads the opacity through `IsFaded`. That order matters, since a fade needs app time
 * after the update before it shows. Tests of the camera manager register a camera and place it
 * with `ApplyParameterToTransform`; where the view is to improve by itself, they repeat that with
 * `KeepViewFree` frame by frame. The last test covers the front wall of a room shell instead.
 */
namespace Tesmira.Worlds;

/// <summary>
/// xUnit makes a new instance for every data row, so each row has its own yard and board, and
/// `Dispose` ends that yard after it. Nothing that one row places or fades has to be undone for the
/// next.
/// </summary>
public sealed class ClearViewTests : IDisposable
{
    private readonly TestYard _yard = new();
    /// <summary>
    /// Parent of the cubes from `AddCube`. Markers such as WholeThing, RoomFurniture or ViewTarget
    /// are added here and not to a cube, so these tests also rely on a cube being judged by what
    /// its parent carries. Moving the board moves the cubes with it.
    /// </summary>
    private readonly SceneObject _board = new("Board");

    public void Dispose() => _yard.Dispose();

    /// <summary>
    /// The frame stands on the floor between camera and player. At z = -2, three fifths of the way
    /// to a player at z = 0, a top at 0.9 seen from 1.2 hides only what is below about 0.7 there
    /// (1.2 - 0.3 * 5/3), so face and trunk stay visible and nothing fades.
    /// </summary>
    [Theory]
    [InlineData(1, 1.4f, false, true)]
    [InlineData(0.12f, 1.4f, false, true)] // a post
    [InlineData(1, 1.2f, false, true)]
    [InlineData(1, 0.9f, false, false)]
    [InlineData(1, 1.4f, true, false)]
    public void What_hides_the_players_face_or_trunk_fades_as_a_whole_unless_it_carries_somebody(
        float width,
        float height,
        bool hasPassenger,
        bool isFaded
    )
    {
        var player = _yard.PlayerAt(0);
        _board.Position = new(0, 0, -2);
        _board.Add<WholeThing>();
        var frame = AddCube("Frame", new(width, height, 0.6f), height / 2);
        // One centimetre wide and 3 high, it is far above the line from camera to player. It can
        // only fade because the frame does and WholeThing joins the two.
        var picture = AddCube("Picture", new(0.01f, 0.01f, 0.01f), height: 3);
        // Like the light of a lamp that somebody may switch on meanwhile.
        picture.Owner.Active = false;
        // The passenger gets no RidableItem here. Only their place, 1.4 above the board, tells
        // that it carries them.
        if (hasPassenger)
            _yard.PlayerAt(0).Owner.Position = _board.Position + 1.4f * Vector3.UnitY;
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        view.Update(camera, player);
        // `IsFaded` is true for any opacity below 1, so this wait only has to let the fade begin.
        // The wait after `End` is twice as long because the opacity must be fully back at 1 by
        // then.
        _yard.App.Seconds(0.3f);
        Assert.Equal((isFaded, isFaded), (IsFaded(frame), IsFaded(picture)));
        view.End();
        _yard.App.Seconds(0.6f);
        Assert.Equal((false, false), (IsFaded(frame), IsFaded(picture)));
    }

    /// <summary>
    /// Only the trunk is below the faded part; the ground is its sibling under the board. The
    /// ground therefore keeps its own opacity out of this and gets just a bare patch the size of
    /// the trunk's footprint.
    /// </summary>
    [Fact]
    public void The_shade_of_a_part_on_its_models_ground_goes_with_it_and_comes_back()
    {
        var ground = AddCube("Ground", new(20, 0.1f, 20), 0);
        var palm = AddCube("Trunk", new(0.4f, 3, 0.4f), 1.5f);
        var part = new SceneObject("Palm", _board);
        palm.Owner.SetParent(part, Keep.World);
        var faded = new FadedThings();
        faded.Fade(part);
        // The trunk is 0.4 wide and centred on 0, so the patch runs from -0.2 to 0.2 on both axes,
        // the two minimums first and then the two maximums. No time passes between `Fade` or
        // `ShowAll` and these checks, so the patch must be set and cleared at once.
        Assert.Equal(new Vector4(-0.2f, -0.2f, 0.2f, 0.2f), ground.OwnValues().GetVector("_BareArea"));
        faded.ShowAll();
        Assert.Equal(Vector4.Zero, ground.OwnValues().GetVector("_BareArea"));
    }

    /// <summary>
    /// Distance counts here, not just the angle from the middle. A post 0.3 aside at 1.3 is 13
    /// degrees off and fades, while one 0.5 aside at 3 is only about 9.5 degrees off and stays.
    /// </summary>
    [Theory]
    [InlineData(0.2f, 1.3f, 2.6f, true)]
    [InlineData(0.25f, 1.3f, 2.6f, true)]
    [InlineData(0.3f, 1.3f, 2.6f, true)]
    [InlineData(0.5f, 3, 2.6f, false)]
    [InlineData(0.2f, 1.3f, 0.1f, false)] // a path, seen from near the ground
    public void A_post_beside_the_player_fades_right_before_the_camera(float aside, float distance, float height, bool isFaded)
    {
        _board.Position = new(aside, 0, -5 + distance);
        // A height of up to 1 turns the post into the path: 3 deep instead of 0.1, with the camera
        // lowered to 0.3. It then reaches from z = -5.2 to -2.2 and so runs on beneath the camera
        // at -5, yet must not fade.
        var post = AddCube("Post", new(0.1f, height, height > 1 ? 0.1f : 3), height / 2);
        var camera = new SceneObject("Camera") { Position = new(0, height > 1 ? 1.2f : 0.3f, -5) }.Add<Camera>();
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(post));
    }

    /// <summary>
    /// The furniture stands 1.5 before the camera. The low bed at 0.65 covers x from 0.15 to 1.15,
    /// beside the player's middle, and stays; at 0 it is in front of them, and at a height of 1.6
    /// it is no longer low, so both of these fade.
    /// </summary>
    [Theory]
    [InlineData(0.65f, 1, 0.9f, 0, false)] // a bed beside the player's legs
    [InlineData(0, 1, 0.9f, 0, true)]
    [InlineData(0.65f, 1, 1.6f, 0, true)]
    [InlineData(0.25f, 0.1f, 2.6f, 15, true)] // a swing's post
    [InlineData(1.14f, 0.1f, 2.6f, 15, true, 1920)]
    [InlineData(1.35f, 0.1f, 2.6f, 15, true, 1920)]
    public void Furniture_in_the_foreground_fades_unless_it_is_low_and_hides_nobody(
        float aside,
        float width,
        float height,
        float slant,
        bool isFaded,
        int windowWidth = 608
    )
    {
        _board.Add<RoomFurniture>();
        _board.Position = new(aside, 0, -3.5f);
        var model = AddCube("Model", new(width, height, width), height / 2);
        // The cube turns about its centre, so at 15 degrees the ends of a 2.6 high post lie about
        // 0.34 to either side of it (1.3 * sin 15). A post at 1.35 thus comes as near as about
        // 1.01 at one end.
        model.Owner.LocalAngles = new(0, 0, slant);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        // `windowWidth` acts only through this target, which is set before `Update` looks at the
        // camera. The two posts farthest aside are tested with the wide 1920 by 1080 picture, the
        // other rows with the narrow default.
        camera.Target = new RenderTarget(windowWidth, 1080);
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(model));
    }

    /// <summary>
    /// `aside` is measured at the friend's face, not at the post. Seen from there, a post 0.06 wide
    /// covers 0.0375 to each side of its centre, so a miss of 0.06 leaves the middle of the face
    /// free and must still fade, whereas 0.2 must not.
    /// </summary>
    [Theory]
    [InlineData(0.06f, 0, true)]
    [InlineData(0.06f, 0.02f, true)]
    [InlineData(0.06f, 0.06f, true)]
    [InlineData(0.06f, 0.2f, false)]
    [InlineData(0.015f, 0, false)] // a rope
    public void The_post_of_furniture_fades_wherever_it_is_before_a_friends_face(float width, float aside, bool isFaded)
    {
        var friend = _yard.PlayerAt(0);
        friend.Owner.Position += 1.5f * Vector3.UnitX;
        _board.Add<RoomFurniture>();
        // The post is 4 of the 5 units from camera to friend along z, so 0.8 of the friend's x
        // puts it exactly on the line to their face when `aside` is 0.
        _board.Position = new(0.8f * (1.5f + aside), 0, -1);
        var post = AddCube("Model", new(width, 2.6f, width), height: 1.3f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        // The view gets another, new player here, so the friend's face has to be kept free
        // although the view is not about them.
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(post));
    }

    /// <summary>
    /// Seen from a height of 2, the sofa's far upper edge hides what is below about 0.6 at the
    /// player: legs and feet, but not the trunk. The first sofa spans x from -0.4 to 1.2 and covers
    /// the player's middle; moved to 1.4 it begins at 0.6 and leaves them free.
    /// </summary>
    [Theory]
    [InlineData(1.6f, 0.4f, true)]
    [InlineData(1.6f, 1.4f, false)] // beside the legs
    [InlineData(0.5f, 0.4f, false)] // a stool
    public void A_sofa_that_fills_much_of_the_picture_fades_where_it_hides_a_foot(float width, float aside, bool isFaded)
    {
        _board.Add<RoomFurniture>();
        _board.Position = new(aside, 0, -1);
        var sofa = AddCube("Sofa", new(width, 0.8f, 0.8f), height: 0.4f);
        var camera = new SceneObject("Camera") { Position = new(0, 2, -4), Angles = new(20, 0, 0) }.Add<Camera>();
        camera.Target = new RenderTarget(540, 960);
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(sofa));
    }

    /// <summary>
    /// The beam begins at x = 1, just where the flight ends, so it must have faded by the time the
    /// camera gets there. At height 2 it lies 0.4 below the camera at 2.4; at 1.2 it is 1.2 below
    /// and stays.
    /// </summary>
    [Theory]
    [InlineData(2, true)]
    [InlineData(1.2f, false)] // a bed far below
    public void Low_furniture_has_faded_before_the_camera_flies_through_it(float height, bool isFaded)
    {
        _board.Add<RoomFurniture>();
        _board.Position = new(1.8f, 0, 0.4f);
        var beam = AddCube("Beam", new(1.6f, 0.2f, 0.2f), height);
        var player = _yard.PlayerAt(0);
        var camera = new SceneObject("Camera") { Angles = new(25, 0, 0) }.Add<Camera>();
        var view = new ClearView();
        // Camera and player move by the same 0.05 a frame, so the camera keeps its place relative
        // to the player. One `ClearView` sees all the steps, since a new one for each frame would
        // know nothing of the movement.
        for (var x = -1f; x < 1; x += 0.05f)
        {
            camera.Owner.Position = new(x, 2.4f, 0);
            player.Owner.Position = new(x, 0, 4);
            view.Update(camera, player);
            _yard.App.Frames(1);
        }
        Assert.Equal(isFaded, IsFaded(beam));
    }

    /// <summary>
    /// After the first watch the gate moves off the line to the player. Shifted by 1.2 it spans x
    /// from 0.7 to 1.7 and still takes up much of the picture, so it stays faded; by 4 it is far
    /// enough out to return. With a ViewTarget it fades too while it is in the way, but returns
    /// after the same small shift.
    /// </summary>
    [Theory]
    [InlineData(1.2f, false, true)]
    [InlineData(4, false, false)]
    [InlineData(1.2f, true, false)]
    public void What_has_made_way_stays_away_while_it_would_cover_the_picture_unless_one_can_read_it(float aside, bool hasText, bool isFaded)
    {
        _board.Position = new(0, 0, -2.2f);
        if (hasText)
            _board.Add<ViewTarget>();
        var gate = AddCube("Gate", new(1, 2.6f, 0.1f), height: 1.3f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var player = _yard.PlayerAt(0);
        var view = new ClearView();
        Watch(0.3f);
        Assert.True(IsFaded(gate));
        _board.Position += aside * Vector3.UnitX;
        Watch(2);
        Assert.Equal(isFaded, IsFaded(gate));

        void Watch(float seconds)
        {
            // Two seconds are 120 updates, long enough for a gate that may return to be wholly
            // opaque again, as `IsFaded` demands.
            for (var frame = 0; frame < 60 * seconds; frame++)
            {
                view.Update(camera, player);
                _yard.App.Frames(1);
            }
        }
    }

    /// <summary>
    /// Both rows move the post equally far out of the way and wait equally long, so only the turn
    /// of the camera can make the difference. With a still view 0.4 s is too short for the post to
    /// return; after a turn by 120 degrees it must be fully opaque within that time.
    /// </summary>
    [Theory]
    [InlineData(0, true)] // or a row of posts would flicker
    [InlineData(120, false)]
    public void What_is_no_longer_in_the_way_is_back_at_once_only_where_the_view_has_turned(float degrees, bool isFaded)
    {
        _board.Position = new(0, 0, -2.2f);
        var post = AddCube("Post", new(0.4f, 2.6f, 0.1f), height: 1.3f);
        var player = _yard.PlayerAt(0);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        Watch();
        Assert.True(IsFaded(post));
        _board.Position += 4 * Vector3.UnitX;
        camera.Owner.Angles = new(0, degrees, 0);
        Watch();
        Assert.Equal(isFaded, IsFaded(post));

        void Watch()
        {
            // Each pass updates the view first and then lets a frame run, so what an update
            // decides has at least one frame to take effect. The loop ends by the app's clock, not
            // by a count of frames.
            for (var end = App.Time.Now + 0.4f; App.Time.Now < end; _yard.App.Frames())
                view.Update(camera, player);
        }
    }

    /// <summary>
    /// From the camera at 1.2, the lower edge at 1.27 cuts the player off above about 1.32 (1.2 +
    /// 0.07 * 5/3), and the canopy fades. An edge at 1.35 cuts them off only above 1.45 and may
    /// stay.
    /// </summary>
    [Theory]
    [InlineData(1.27f, true)]
    [InlineData(1.35f, false)] // only hair
    public void A_canopy_fades_that_leaves_no_more_than_the_chin_free(float bottom, bool isFaded)
    {
        _board.Position = new(0, 0, -2);
        var canopy = AddCube("Canopy", new(1, 0.3f, 0.1f), bottom + 0.15f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(canopy));
    }

    /// <summary>
    /// The post is exactly beside the camera, at the same z, and so outside the picture. Only
    /// `isCarried` makes the view look that far round, and the reach ends somewhere between 2 and 3
    /// units.
    /// </summary>
    [Theory]
    [InlineData(true, 2, true)]
    [InlineData(true, 3, false)]
    [InlineData(false, 2, false)]
    public void What_a_carousel_carries_the_camera_past_fades_before_it_comes_into_the_picture(bool isCarried, float aside, bool isFaded)
    {
        _board.Position = new(aside, 0, -5);
        var post = AddCube("Post", new(0.1f, 2.6f, 0.1f), height: 1.3f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        new ClearView().Update(camera, _yard.PlayerAt(0), isCarried: isCarried);
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(post));
    }

    /// <summary>
    /// The canopy fills heights from 1.1 to 1.4 and reaches at least 2.3 from its centre, so at
    /// either yaw the camera, 1 unit from that centre at 1.2, is inside it. The result must not
    /// depend on how the corners happen to lie.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(45)]
    public void A_canopy_stays_faded_while_it_turns(float yaw)
    {
        _board.Position = new(0, 0, -4);
        _board.Angles = new(0, yaw, 0);
        var canopy = AddCube("Canopy", new(4.6f, 0.3f, 4.6f), height: 1.25f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        new ClearView().Update(camera, _yard.PlayerAt(0));
        _yard.App.Seconds(0.3f);
        Assert.True(IsFaded(canopy));
    }

    [Fact]
    public void What_a_friend_rides_into_the_camera_fades_with_them_and_what_the_user_rides_stays()
    {
        var user = _yard.PlayerAt(0);
        var friend = _yard.PlayerAt(0);
        // The cloud surrounds the camera: it is centred on the same point and reaches 0.8 to each
        // side and 0.6 up and down.
        _board.Position = new(0, 0, -5);
        var cloud = AddCube("Cloud", new(1.6f, 1.2f, 1.6f), height: 1.2f);
        friend.Owner.Position = new(0, 1.5f, -5);
        friend.RidableItem = AddSeat();
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        view.Update(camera, user);
        _yard.App.Seconds(0.3f);
        Assert.Equal((true, true, false), (IsFaded(cloud), view.Hides(friend), view.Hides(user)));
        view.End();
        // No time has passed since `End`, so the friend must be shown again at once, while the
        // cloud still needs the wait below to become opaque.
        Assert.False(view.Hides(friend));

        _yard.App.Seconds(0.3f);
        // Now the view is about the friend, whose own ride the cloud is. The same cloud around the
        // same camera must therefore stay, and the wait afterwards gives a wrong fade time to
        // show.
        new ClearView().Update(camera, friend);
        _yard.App.Seconds(0.3f);
        Assert.False(IsFaded(cloud));
    }

    /// <summary>
    /// One `ClearView` lives through both places. It first sees the swing 15 units behind the
    /// camera and must judge it anew when it surrounds the camera, instead of keeping its first
    /// answer.
    /// </summary>
    [Fact]
    public void A_swing_fades_with_its_rider_each_time_it_comes_into_the_camera()
    {
        var user = _yard.PlayerAt(0);
        var friend = _yard.PlayerAt(0);
        friend.RidableItem = AddSeat();
        var swing = AddCube("Swing", new(1.6f, 1.2f, 1.6f), height: 1.2f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        SwingTo(-20);
        Assert.Equal((false, false), (IsFaded(swing), view.Hides(friend)));
        SwingTo(-5);
        Assert.Equal((true, true), (IsFaded(swing), view.Hides(friend)));

        void SwingTo(float z)
        {
            _board.Position = new(0, 0, z);
            for (var end = App.Time.Now + 0.5f; App.Time.Now < end; _yard.App.Frames())
            {
                // The seat from `AddSeat` is no child of the board, so the rider has to be placed
                // along with the swing by hand.
                friend.Owner.Position = new(0, 1.5f, z);
                view.Update(camera, user);
            }
        }
    }

    /// <summary>
    /// The player sits in the middle of the bed, which is why its end must not fade and the camera
    /// has to rise instead. An end that reaches from 1 to 1.15 counts just like one that starts at
    /// the floor, while one of 0.8 is too low to matter.
    /// </summary>
    [Theory]
    [InlineData(0, 1.3f, true, true)]
    [InlineData(0, 1.3f, false, false)] // for a mere viewer, the picture comes from the owner
    [InlineData(1, 1.15f, true, true)]
    [InlineData(0, 0.8f, true, false)]
    public void The_camera_rises_over_the_end_of_a_bed_that_hides_the_face_of_who_sits_there(float bottom, float top, bool isMine, bool rises)
    {
        var player = _yard.PlayerAt(0);
        _board.Add<WholeThing>();
        _board.Position = player.Owner.Position;
        AddCube("Mattress", new(1, 0.4f, 3), height: 0.2f);
        var end = AddCube("End", new(1.2f, top - bottom, 0.1f), (bottom + top) / 2);
        end.Owner.LocalPosition += -1.5f * Vector3.UnitZ;
        player.RidableItem = AddSeat();
        player.SetupWorldPlayer(player.Member!, isMine);
        var camera = new SceneObject("Camera").Add<Camera>();
        // Both constructor arguments are null, so these tests fail as soon as a call they make
        // comes to dereference one of them.
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera, enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetTpsParameter(4, new(0, 1, 0), new(4, 0));
        // `ToList` runs the 120 frames here, once and in order. Without it each look at `heights`
        // would start the lazy query, and with it the frames, again.
        var heights = Enumerable.Range(0, 120).Select(_ => Watch()).ToList();
        Assert.Equal(rises, heights[^1] > heights[0] + 0.1f);
        // The camera must also have come to rest: its height may change by no more than 0.01 over
        // the last ten samples, so a rise that swings up and down fails.
        Assert.Equal(heights[^10], heights[^1], 0.01);
        Assert.False(IsFaded(end));

        float Watch()
        {
            _yard.App.Frames();
            manager.ApplyParameterToTransform(manager.RisenParameter, player.Owner, manager.CameraTransform);
            // `KeepViewFree` gets `Parameter`, while the camera is placed by `RisenParameter`. The
            // two must not be swapped, as the rise is kept apart from the view that was set.
            manager.KeepViewFree(manager.Parameter, player, isRevealing: false);
            return camera.Owner.Position.Y;
        }
    }

    /// <summary>
    /// The friend is 0.6 before the user and 0.1 higher. Either sitting or being in a room is
    /// enough for the camera to rise; the last row has both, so there only the user's own turn can
    /// prevent it.
    /// </summary>
    [Theory]
    [InlineData(true, false, false, true)]
    [InlineData(false, true, false, true)]
    [InlineData(false, false, false, false)] // outdoors the film or the sea would be gone, and they will walk on
    [InlineData(true, true, true, false)]
    public void The_camera_rises_over_a_taller_friend_close_before_a_rider_who_has_not_turned_it(bool sits, bool isInRoom, bool hasTurned, bool rises)
    {
        var user = _yard.PlayerAt(0);
        user.RidableItem = AddSeat();
        user.SetupWorldPlayer(user.Member!, isMyAvatar: true);
        var friend = _yard.PlayerAt(0);
        if (sits)
            friend.RidableItem = AddSeat();
        friend.Owner.Position = user.Owner.Position + new Vector3(0, 0.1f, -0.6f);
        var camera = new SceneObject("Camera").Add<Camera>();
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera, enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        // A room looks at the middle of who sits low.
        manager.SetTpsParameter(3.4f, new(0, 0.3f, -0.3f), new(4, 0));
        if (hasTurned)
            manager.UpdateCameraParameterByGesture(new(1, default, Vector2.UnitX, 1, 0));
        if (isInRoom)
            manager.SetCameraClampData(new());
        for (var frame = 0; frame < 120; frame++)
        {
            _yard.App.Frames();
            manager.ApplyParameterToTransform(manager.RisenParameter, user.Owner, manager.CameraTransform);
            manager.KeepViewFree(manager.Parameter, user, isRevealing: false);
        }
        // Without a rise both bounds are 4, which makes this a test for equality with the pitch
        // set above.
        Assert.InRange(manager.RisenParameter.Angle.X, rises ? 45 : 4, rises ? 70 : 4);
    }

    /// <summary>
    /// The horse covers heights from 0.85 to 1.15. Seen from 1.2 at 5 units, that hides roughly 0.6
    /// to 1.1 at the player, where the face of a seated person is.
    /// </summary>
    [Theory]
    [InlineData(false, false, true)]
    [InlineData(true, false, false)]
    [InlineData(false, true, false)]
    public void What_hides_only_the_face_of_who_sits_fades_unless_it_soon_has_passed_or_a_friend_sits_on_it(
        bool isMoving,
        bool hasFriend,
        bool isFaded
    )
    {
        var player = _yard.PlayerAt(0);
        player.RidableItem = AddSeat();
        _board.Position = player.Owner.Position - 2 * Vector3.UnitZ;
        // The component alone marks the board as moving; the test never changes the board's place.
        if (isMoving)
            _board.Add<Carousel>();
        if (hasFriend)
        {
            var friend = _yard.PlayerAt(0);
            friend.RidableItem = AddSeat();
            friend.Owner.Position = _board.Position + new Vector3(0, 0.5f, WorldPlayer.SeatDepth);
        }
        var horse = AddCube("Horse", new(1, 0.3f, 0.4f), height: 1);
        var camera = new SceneObject("Camera") { Position = player.Owner.Position + new Vector3(0, 1.2f, -5) }.Add<Camera>();
        new ClearView().Update(camera, player);
        _yard.App.Seconds(0.3f);
        Assert.Equal(isFaded, IsFaded(horse));
    }

    /// <summary>
    /// The collider stands 1 unit before the player. The camera counts as closer when it ends up
    /// between the two, and no ClearView takes part, so only the manager's collision is tested.
    /// </summary>
    [Theory]
    [InlineData(2, false, true)]
    [InlineData(2, true, false)] // right before the player it would push the camera into their hair, and so fades
    [InlineData(0.1f, false, false)] // a post only passes before the player
    public void The_camera_comes_closer_to_the_player_than_what_is_large(float width, bool isWhole, bool isCloser)
    {
        var player = _yard.PlayerAt(0);
        _board.Layer = LayerValue.MultiGameLayer;
        _board.Position = player.Owner.Position + new Vector3(0, 1.5f, -1);
        _board.Add<BoxCollider>().Size = new(width, 3, 0.1f);
        if (isWhole)
            _board.Add<WholeThing>();
        var camera = new SceneObject("Camera").Add<Camera>();
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera, enableCameraCollision: true, cameraCollisionThreshold: 10, maxTpsRadius: 9);
        _yard.App.Seconds(0.1f);
        manager.ApplyParameterToTransform(manager.Parameter, player.Owner, camera.Owner);
        Assert.Equal(isCloser, camera.Owner.Position.Z > _board.Position.Z);
    }

    /// <summary>
    /// `before` is how far the friend is from the user towards the camera, negative beyond the
    /// user. The view distance is 3, so 2.9 leaves the friend a mere 0.1 from the camera. In the
    /// room rows the view starts at yaw 0: it turns where the room's default is 180 and stays where
    /// it is already at that default.
    /// </summary>
    [Theory]
    [InlineData(1, 0, null, true)]
    [InlineData(2.9f, 0, null, false)] // right before the camera, and so faded
    [InlineData(1, 3, null, false)] // overhead
    [InlineData(-1, 0, null, true)] // behind the user's own head
    [InlineData(-4, 0, null, false)] // so far behind it that they don't talk
    [InlineData(-1, 0, 180f, true)] // for who looks round a room
    [InlineData(-1, 0, 0f, false)] // which looks for a good view itself
    public void The_view_turns_until_user_and_friend_are_seen_beside_each_other_or_another_is_framed(
        float before,
        float height,
        float? roomYaw,
        bool turns
    )
    {
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(new SceneObject("Camera").Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        if (roomYaw is { } yaw)
        {
            manager.SetOverrideDefaultTpsParameter(3, new(0, 1.1f, 0), new(0, yaw));
            manager.SetCameraClampData(
                new()
                {
                    YClampData = new(0, 3),
                    ZClampData = new(0, 7),
                    YAngleClampData = new(0, 360),
                }
            );
        }
        // Set after the room's default and clamps, so that every row starts from the same view at
        // yaw 0.
        manager.SetTpsParameter(3, new(0, 1.1f, 0), new(0, 0));
        var user = _yard.PlayerAt(0);
        user.SetupWorldPlayer(user.Member!, isMyAvatar: true);
        var friend = _yard.PlayerAt(0);
        var place = user.Owner.Position + new Vector3(0, height, -before);
        // The turn has to wait: nothing may happen in the first 0.4 s, and by 0.8 s it must have
        // begun.
        Watch(0.4f);
        Assert.Equal(0, manager.Parameter.Angle.Y);
        Watch(0.4f);
        Assert.Equal(turns, manager.Parameter.Angle.Y != 0);
        // While the frame is held, its yaw of 0 wins, even though the friend stays where the view
        // turned for them before.
        using (manager.Frame(3, new(0, 1.1f, 0), new(0, 0)))
        {
            Watch(1);
            Assert.Equal(0, manager.Parameter.Angle.Y);
        }

        void Watch(float seconds)
        {
            for (var end = App.Time.Now + seconds; App.Time.Now < end; _yard.App.Frames())
            {
                friend.Owner.Position = place;
                manager.ApplyParameterToTransform(manager.Parameter, user.Owner, manager.CameraTransform);
                manager.KeepViewFree(manager.Parameter, user, isRevealing: true);
            }
        }
    }

    /// <summary>
    /// The friend is 1 unit beyond the user, a place for which the theory above expects a turn
    /// within 0.8 s. Here 2 s must bring none, because the user chose the view.
    /// </summary>
    [Fact]
    public void A_view_that_the_user_has_turned_stays_until_they_walk_on()
    {
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(new SceneObject("Camera").Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetTpsParameter(3, new(0, 1.1f, 0), new(0, 20));
        var user = _yard.PlayerAt(0);
        user.SetupWorldPlayer(user.Member!, isMyAvatar: true);
        _yard.PlayerAt(0).Owner.Position = user.Owner.Position + Vector3.UnitZ;
        manager.UpdateCameraParameterByGesture(new(1, default, new(-100, 0), 1, 0));
        var chosen = manager.Parameter.Angle;
        Watch(2);
        Assert.Equal(chosen, manager.Parameter.Angle);

        // Walking is fed in at each fixed step while the subscription lives. Its disposal only
        // ends these calls, so `Walk` with zero must follow to let the user stand still.
        using (user.Owner.Each(Stage.Fixed).Subscribe(_ => user.Walk(0.1f * Vector2.UnitY)))
            Watch(0.2f);
        user.Walk(Vector2.Zero);
        Watch(2);
        Assert.NotEqual(chosen, manager.Parameter.Angle);

        void Watch(float seconds)
        {
            for (var end = App.Time.Now + seconds; App.Time.Now < end; _yard.App.Frames())
            {
                manager.ApplyParameterToTransform(manager.Parameter, user.Owner, manager.CameraTransform);
                manager.KeepViewFree(manager.Parameter, user, isRevealing: true);
            }
        }
    }

    /// <summary>
    /// The view is about the friend, but the sofa is spared for the user who sits on it. After they
    /// get up it must stay for at least 1.5 s and have begun to fade by 2.5 s.
    /// </summary>
    [Fact]
    public void Who_gets_up_still_sees_their_seat_until_the_view_has_followed()
    {
        var friend = _yard.PlayerAt(0);
        var user = _yard.PlayerAt(0);
        _board.Position = new(0, 0, -2);
        _board.Add<WholeThing>();
        var sofa = AddCube("Sofa", new(1, 1.4f, 0.6f), 0.7f);
        user.RidableItem = AddSeat();
        user.Owner.Position = _board.Position + new Vector3(0, 1, 0.3f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        // The user has zoomed in on the friend, whom the sofa hides.
        Watch(0.5f);
        Assert.False(IsFaded(sofa));
        user.RidableItem = null;
        user.Owner.Position = new(3, 0, -2);
        Watch(1.5f);
        Assert.False(IsFaded(sofa));
        Watch(1);
        Assert.True(IsFaded(sofa));

        void Watch(float seconds)
        {
            for (var end = App.Time.Now + seconds; App.Time.Now < end; _yard.App.Frames())
                view.Update(camera, friend);
        }
    }

    /// <summary>
    /// The reverse case: a sofa that has already faded must be wholly opaque within 30 frames once
    /// the player is on it. The delay that keeps other things faded for a while after they have
    /// left the way must not apply.
    /// </summary>
    [Fact]
    public void Who_sits_down_on_what_has_just_made_way_sees_it_at_once()
    {
        var player = _yard.PlayerAt(0);
        _board.Position = new(0, 0, -2);
        _board.Add<WholeThing>();
        var sofa = AddCube("Sofa", new(1, 1.4f, 0.6f), 0.7f);
        var camera = new SceneObject("Camera") { Position = new(0, 1.2f, -5) }.Add<Camera>();
        var view = new ClearView();
        view.Update(camera, player);
        _yard.App.Seconds(0.3f);
        Assert.True(IsFaded(sofa));
        player.Owner.Position = _board.Position + 1.4f * Vector3.UnitY;
        for (var frame = 0; frame < 30; frame++)
        {
            view.Update(camera, player);
            _yard.App.Frames(1);
        }
        Assert.False(IsFaded(sofa));
    }

    /// <summary>
    /// User and checker share the same x, so the line of sight runs straight along z, from height 2
    /// at -11 down to 1 at 0. At x = 0 it passes through the window, at 1.5 it meets the wall,
    /// which then has to be switched off.
    /// </summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1.5f, false)]
    public void A_wall_stays_only_while_the_camera_looks_through_its_window(float x, bool stays)
    {
        var container = new Container();
        // Bound before the shell is instantiated, so that the container can already supply it to
        // what the template holds.
        container.Bind<LightColorService>().ToInstance(new LightColorService());
        var shell = container.Instantiate(App.Assets.Load<ObjectTemplate>("Shell")!);
        shell.GetBelow<RoomObjectHolder>()!.SetShell(shell.GetBelow<RoomWindowsParent>()!);
        var checker = shell.GetBelow<RoomWallDisableChecker>()!;
        checker.TargetPlayer = new SceneObject("User") { Position = new(x, 1, 0) };
        checker.Owner.Position = new(x, 2, -11);
        _yard.App.Frames(2);
        Assert.Equal(stays, shell.Find("Front")!.Active);
    }

    /// <summary>
    /// Each seat comes from a container and a manager of its own, so seats share no state. It has
    /// no parent and is not placed, and a test that wants its rider on the board must set the
    /// rider's position itself.
    /// </summary>
    private static WorldRidableItem AddSeat()
    {
        var container = new Container();
        container.Bind<WorldRidableItemManager>().ToInstance(new WorldRidableItemManager());
        return container.Add<WorldRidableItem>(new SceneObject("Seat"));
    }

    private static bool IsFaded(MeshRenderer part) => part.Opacity < 1;

    /// <summary>
    /// `height` is the height of the cube's centre above the board, not its size. To stand a cube
    /// on the floor, pass half its size, as with a size of 2.6 and a height of 1.3.
    /// </summary>
    private MeshRenderer AddCube(string name, Vector3 size, float height)
    {
        var cube = new SceneObject(name, _board)
        {
            Layer = LayerValue.MultiGameLayer,
            LocalPosition = new(0, height, 0),
            LocalScale = size,
        }.Add<MeshRenderer>();
        cube.Mesh = App.Assets.Load<Mesh>("Engine/Cube");
        return cube;
    }

    /// <summary>Nobody else shares its time.</summary>
    private sealed class Carousel : WorldMovementSync
    {
        protected override string SyncTypeTag => "carousel";
        protected override Movement Shown { get; set; }
        protected override float Unit => 1;

        public override byte[] GetData() => [];

        public override void SetData(byte[] data) { }

        /// <summary>
        /// Empty on purpose of the override: the base class's own `OnCreate` does not run for this
        /// stub.
        /// </summary>
        protected override void OnCreate() { }
    }
}
