/*
 * Checks how players walk, how a tap leads them and how the camera follows, by letting the yard's
 * clock run and comparing positions. Walking tests choose a lane by its X and walk along Z. Tap
 * tests build their scene, let the stage step for a moment, hand a ray or a target to a tap walk
 * and then either ask for its direction or follow it with WalkWhereLed. Camera tests register a
 * camera with a manager, set or frame a view and apply it to the camera's transform, since
 * changing the parameter alone does not move the camera. Helpers at the end build seats, riders
 * and managers.
 */
namespace Tesmira.Worlds;

public sealed class WalkingTests : IDisposable
{
    /// <summary>
    /// These constants are X positions in the yard: a player placed at one of them finds that
    /// obstacle ahead along Z.
    /// </summary>
    private const float Wall = 0;
    private const float Step = 5;
    private const float Ledge = 10;
    private const float Slope = 15;
    private const float Cliff = 20;
    private const float GiftTable = 25;
    private const float Table = -10;
    /// <summary>
    /// Two units per second along world Z; two-dimensional directions here hold X and Z.
    /// </summary>
    private static readonly Vector2 Ahead = new(0, 2);

    /// <summary>
    /// xUnit makes a new instance for each case, so furniture moved or added by one test is gone in
    /// the next.
    /// </summary>
    private readonly TestYard _yard = new();

    public void Dispose() => _yard.Dispose();

    /// <summary>
    /// Two seconds at 2 units per second give 4, which is the distance where nothing holds the
    /// player back. The wall and the table stop them at 1.75 and the ledge at 0.75, with the height
    /// still 0, while the step and the slope cost no distance although they lift the player.
    /// </summary>
    [Theory]
    [InlineData(Wall, 0, 1.75)]
    [InlineData(Table, 0, 1.75)]
    [InlineData(Step, 0.25, 4)]
    [InlineData(Ledge, 0, 0.75)]
    [InlineData(GiftTable, 0, 4)]
    [InlineData(Slope, 1.4, 4)]
    public void Steps_and_slopes_are_taken_at_full_speed_and_walls_stop_a_player(float lane, float height, float distance)
    {
        var reached = _yard.Walk(_yard.PlayerAt(lane), Ahead, 2);
        Assert.Equal(height, reached.Y, 0.1);
        Assert.Equal(distance, reached.Z, 0.1);
    }

    /// <summary>
    /// Unhindered, five seconds would carry the player 10 units; here just the height matters,
    /// which must stay near the ground.
    /// </summary>
    [Fact]
    public void A_cliff_cannot_be_climbed() => Assert.InRange(_yard.Walk(_yard.PlayerAt(Cliff), Ahead, 5).Y, -0.1, 0.5);

    /// <summary>
    /// The sideways part goes on in full, 0.8 * 2 = 1.6, while the forward part ends at the same
    /// 1.75 as in a straight walk against the wall.
    /// </summary>
    [Fact]
    public void A_player_slides_along_a_wall()
    {
        var reached = _yard.Walk(_yard.PlayerAt(Wall), new(0.8f, 2), 2);
        Assert.Equal(1.6, reached.X, 0.1);
        Assert.Equal(1.75, reached.Z, 0.1);
    }

    /// <summary>
    /// The half second at rest lets the walk die away first. Then three more seconds may move the
    /// player by no more than 0.002, so even slow creeping downhill fails.
    /// </summary>
    [Fact]
    public void A_player_stands_still_on_a_slope()
    {
        var player = _yard.PlayerAt(Slope);
        _yard.Walk(player, Ahead, 2);
        var rest = _yard.Walk(player, Vector2.Zero, 0.5f);
        Assert.Equal(0, Vector3.Distance(rest, _yard.Walk(player, Vector2.Zero, 3)), 0.002);
    }

    /// <summary>
    /// Walking alone leaves the player before the ledge at height 0, as the theory above shows. The
    /// first second brings them up against it, and the leap with continued walking must end at 0.6,
    /// on top.
    /// </summary>
    [Fact]
    public void A_player_can_jump_onto_a_ledge()
    {
        var player = _yard.PlayerAt(Ledge);
        _yard.Walk(player, Ahead, 1);
        player.Leap(4);
        Assert.Equal(0.6, _yard.Walk(player, Ahead, 2).Y, 0.02);
    }

    /// <summary>
    /// The floor turns by 90 degrees in one second, in portions of one fixed step. A player who
    /// stood 2 ahead of its centre on Z must then be 2 beside it on X. The comparer adds the errors
    /// of both axes and allows 0.2 in all.
    /// </summary>
    [Fact]
    public void A_floor_that_turns_takes_along_who_stands_on_it()
    {
        var floor = _yard.Root.Find("Ledge")!;
        var player = _yard.PlayerAt(Ledge);
        // Dropped from slightly above the floor, then given time to land before it begins to turn.
        player.Owner.Position = floor.Position + new Vector3(0, 0.3f, 2);
        _yard.Walk(player, Vector2.Zero, 0.2f);
        using (floor.Each(Stage.Fixed).Subscribe(_ => floor.Angles += new Vector3(0, 90 * App.Time.FixedStep, 0)))
            _yard.Walk(player, Vector2.Zero, 1);
        var reached = player.Owner.Position - floor.Position;
        Assert.Equal((2, 0), (reached.X, reached.Z), (one, other) => MathF.Abs(one.Item1 - other.Item1) + MathF.Abs(one.Item2 - other.Item2) < 0.2f);
    }

    /// <summary>
    /// The ray starts at X 8 and runs towards negative X past the player at 0. A wall at 4 lies on
    /// the viewer's side of the player and must not count; one at -2.5 lies beyond the player and
    /// hides the gate, but only if it is on the stage layer.
    /// </summary>
    [Theory]
    [InlineData(4, LayerValue.WorldStageLayer, true)]
    [InlineData(-2.5, LayerValue.WorldStageLayer, false)]
    [InlineData(-2.5, LayerValue.MultiGameLayer, true)] // such as a fountain, whose collider is rounder than it looks
    public void A_tap_on_a_gate_leads_there_unless_a_wall_beyond_the_player_hides_it(float x, int layer, bool isLed)
    {
        var player = _yard.PlayerAt(0);
        var wall = _yard.Root.Find("Wall")!;
        wall.Position = new(x, 2, 0);
        wall.Layer = layer;
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new()) { IgnoresWalls = true };
        Assert.Equal(isLed, walk.TryBegin(new(new(8, 1.5f, 0), -Vector3.UnitX)));
        Assert.Equal(isLed ? -Vector2.UnitX : Vector2.Zero, walk.GetDirection(Vector2.Zero));
        // The user's own steering is passed through and also ends the led walk, which is why the
        // next call with no steering gives zero.
        Assert.Equal(Vector2.UnitY, walk.GetDirection(Vector2.UnitY));
        Assert.Equal(Vector2.Zero, walk.GetDirection(Vector2.Zero));
    }

    /// <summary>
    /// The eye is behind and above the player. The point (0, 1, 2) lies on the wall: on the stage
    /// layer it is refused while walls are ignored, but the same wall leads there when they are
    /// not, as in the last row. The expected way is simply the tapped point's X and Z, since the
    /// player stands at the origin.
    /// </summary>
    [Theory]
    [InlineData(3, 0, 0, LayerValue.WorldStageLayer, true)] // the ground
    [InlineData(0, 1, 2, LayerValue.MultiGameLayer, true)]
    [InlineData(0, 1, 2, LayerValue.WorldStageLayer, false)]
    [InlineData(0, 1, 2, LayerValue.WorldStageLayer, true, false)]
    public void A_tap_leads_to_the_ground_and_to_things_but_not_to_the_walls_of_a_room(
        float x,
        float y,
        float z,
        int wallLayer,
        bool isLed,
        bool isRoom = true
    )
    {
        var player = _yard.PlayerAt(0);
        _yard.Root.Find("Wall")!.Layer = wallLayer;
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new()) { IgnoresWalls = isRoom };
        var eye = new Vector3(0, 3, -3);
        Assert.Equal(isLed, walk.TryBegin(new(eye, Vector3.Normalize(new Vector3(x, y, z) - eye))));
        var way = isLed ? Vector2.Normalize(new(x, z)) : Vector2.Zero;
        Assert.Equal(0, Vector2.Distance(way, walk.GetDirection(Vector2.Zero)), 0.01);
    }

    /// <summary>
    /// The cube has a renderer but no collider, so a physics ray cannot find it and the tap has to
    /// go by what is drawn. With 9 the ray passes well beside the cube, which is scaled by 4, and
    /// nothing is to be led to. The expected way is -Z, towards the boat at -90.
    /// </summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(9, false)] // the sky beside it
    public void A_tap_on_a_far_thing_without_a_collider_leads_towards_it(float aside, bool isLed)
    {
        var player = _yard.PlayerAt(0);
        new SceneObject("Boat")
        {
            Layer = LayerValue.MultiGameLayer,
            Position = new(0, 4, -90),
            LocalScale = new(4),
        }
            .Add<MeshRenderer>()
            .Mesh = App.Assets.Load<Mesh>("Engine/Cube");
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new());
        var eye = new Vector3(0, 3, 3);
        Assert.Equal(isLed, walk.TryBegin(new(eye, Vector3.Normalize(new Vector3(aside, 4, -90) - eye))));
        Assert.Equal(isLed ? -Vector2.UnitY : Vector2.Zero, walk.GetDirection(Vector2.Zero));
    }

    /// <summary>
    /// The ray is noted before the tap, and the camera is moved and turned after it. RayOfTap must
    /// still give the old ray; one computed from the camera's present pose would point at something
    /// else than the user touched.
    /// </summary>
    [Fact]
    public void A_tap_means_what_was_seen_when_the_finger_came_down()
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        // This manager gets a real first argument, unlike the managers of the other tests.
        using var manager = new WorldCameraManager(new(), null!);
        manager.Register(camera, enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.Setup(null);
        var point = new Vector2(100, 70);
        var seen = camera.RayThrough(point);
        _yard.App.Tap(point);

        camera.Owner.Position = new(1, 2, 3);
        camera.Owner.Angles = new(20, 60, 0);

        var tapped = manager.RayOfTap(point);
        Assert.Equal(0, Vector3.Distance(seen.Origin, tapped.Origin), 1e-4);
        Assert.Equal(0, Vector3.Distance(seen.Direction, tapped.Direction), 1e-4);
    }

    /// <summary>
    /// The ray aims at the canopy, not at a seat. With the seat free the way runs straight along
    /// -Z; once it is taken the way points to 3 beside the centre, about (0.35, -0.94) after
    /// normalising, so the walk then heads for the thing and not for the seat.
    /// </summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 3)] // whose seats are taken is only a thing to walk to
    public void A_tap_on_any_part_of_a_carousel_leads_to_its_free_seat(bool isTaken, float x)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var carousel = MakeCarousel(manager);
        carousel.Position = player.Owner.Position + new Vector3(0, 0, -8);
        if (isTaken)
            Seat(carousel.GetBelow<WorldRidableItem>()!);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new());
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(carousel.Find("Canopy")!.Position - eye))));
        Assert.Equal(0, Vector2.Distance(Vector2.Normalize(new(x, -8)), walk.GetDirection(Vector2.Zero)), 0.15);
    }

    /// <summary>
    /// The player never walks here; only the carousel does. The way is asked for once, the carousel
    /// shifts by 0.01, and the second question shows a seat in motion. At 1.5 away it is requested
    /// then and there, at 3 away it is not.
    /// </summary>
    [Theory]
    [InlineData(-1.5f, true)]
    [InlineData(-3, false)]
    public void A_seat_that_turns_past_is_taken_as_soon_as_it_is_within_reach(float z, bool isTaken)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var carousel = Instantiate("Carousel", manager, items);
        carousel.Position = player.Owner.Position + new Vector3(0, 0, z);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(carousel.Find("Canopy")!.Position - eye))));
        var isRequested = false;
        using var requests = items.OnRequestRide.Subscribe(_ => isRequested = true);
        walk.GetDirection(Vector2.Zero);
        carousel.Position += new Vector3(0.01f, 0, 0);
        walk.GetDirection(Vector2.Zero);
        Assert.Equal(isTaken, isRequested);
    }

    /// <summary>
    /// The ray comes straight down on the right seat, so there is no doubt which one is meant. The
    /// list keeps every request made during the walk, so asking for another seat on the way, even
    /// before the right one, fails the test.
    /// </summary>
    [Theory]
    [InlineData(20)] // rounded, it seems to move
    [InlineData(53)]
    public void Beside_a_bench_that_rests_the_tapped_seat_is_taken_and_not_the_nearest(float angle)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var bench = Instantiate("Swings", manager, items);
        bench.Position = player.Owner.Position + new Vector3(1.17f, 0, -0.37f);
        bench.Angles = new(0, angle, 0);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        using var requests = items.OnRequestRide.ToLiveList();
        var seat = bench.Find("Right")!.Position;
        Assert.True(walk.TryBegin(new(seat + new Vector3(0, 3, 0), -Vector3.UnitY)));
        WalkWhereLed(player, walk);
        Assert.Equal(["Right"], requests.Select(static seat => seat.Name));
    }

    /// <summary>
    /// The ray aims at the body of the friend on the left seat. A user on foot is led towards the
    /// swings along -Z. A user who already rides there gets no direction at all, and in neither
    /// case may a request to get off be sent.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)] // nobody gets off to run after a friend
    public void A_tap_on_a_friend_on_a_carousel_leads_to_a_free_seat_unless_the_user_rides_there_too(bool ridesToo)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swings = Instantiate("Swings", manager, items);
        swings.Position = player.Owner.Position + new Vector3(0, 0, -8);
        var friendsSeat = swings.Find("Left")!.Require<WorldRidableItem>();
        Seat(friendsSeat);
        if (ridesToo)
        {
            player.RidableItem = swings.Find("Right")!.Require<WorldRidableItem>();
            player.RidableItem.Lock(player);
        }
        _yard.App.Seconds(0.1f);
        var hasToGetOff = false;
        using var requests = items.OnRequestGetOff.Subscribe(_ => hasToGetOff = true);
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(friendsSeat.Owner.Position + new Vector3(0, 0.6f, -0.3f) - eye))));
        Assert.Equal(0, Vector2.Distance(ridesToo ? Vector2.Zero : -Vector2.UnitY, walk.GetDirection(Vector2.Zero)), 0.05);
        Assert.False(hasToGetOff);
    }

    /// <summary>
    /// The seats hang at height 2 and cannot be walked to, but their parent is a plate that seats
    /// people by itself. The expected way therefore runs along -X to the plate, not along -Z to the
    /// tapped seat.
    /// </summary>
    [Fact]
    public void A_tap_on_a_seat_in_the_air_leads_to_the_plate_that_puts_one_there()
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var plate = new SceneObject("Plate") { Position = player.Owner.Position + new Vector3(-3, 0, 0) };
        plate.Add<WorldAutoRideRidableItem>();
        var cloud = Instantiate("Swings", manager, items);
        cloud.SetParent(plate, Keep.Local);
        // Set after the parent, because keeping the local pose has moved the swings along with the
        // plate.
        cloud.Position = player.Owner.Position + new Vector3(0, 2, -8);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(cloud.Find("Left")!.Position + new Vector3(0, 0.6f, -0.3f) - eye))));
        Assert.Equal(0, Vector2.Distance(-Vector2.UnitX, walk.GetDirection(Vector2.Zero)), 0.05);
    }

    /// <summary>
    /// The seats lie four levels down: furniture, model, pendulum, swings. The ray aims at height
    /// 1.1, passes above the seat and meets the frame's collider behind it at about height 1.09.
    /// The tap thus hits the furniture and not a seat, and has to be understood as the middle one.
    /// </summary>
    [Fact]
    public void A_tap_between_the_ropes_of_a_swing_means_its_seat()
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swing = new SceneObject("Swing") { Position = player.Owner.Position + new Vector3(0, 0, -3) };
        swing.Add<RoomFurniture>();
        var model = new SceneObject("Model", swing) { Layer = LayerValue.MultiGameLayer };
        var frame = model.Add<BoxCollider>();
        frame.Center = new(0, 1, -0.5f);
        frame.Size = new(1.2f, 2, 0.1f);
        Instantiate("Swings", manager, items).SetParent(new SceneObject("Pendulum", model), Keep.Local);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        using var requests = items.OnRequestRide.ToLiveList();
        var eye = player.Owner.Position + new Vector3(0, 1.7f, 3);
        var ropes = swing.Position + new Vector3(0, 1.1f, -0.3f);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(ropes - eye))));
        WalkWhereLed(player, walk);
        Assert.Equal(["Middle"], requests.Select(static seat => seat.Name));
    }

    /// <summary>
    /// The tapped corner lies at (-2.4, -3.1) from the player, while the expected way goes to (-2,
    /// -5), the place on the left. After normalising, the two directions differ by about 0.28, far
    /// more than the tolerance of 0.05, so walking to the corner itself would fail.
    /// </summary>
    [Fact]
    public void A_tap_on_the_corner_of_a_towel_means_the_nearest_place_on_it()
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var towel = Instantiate("Swings", manager, items);
        towel.Position = player.Owner.Position + new Vector3(0, 0, -5);
        towel.Layer = LayerValue.MultiGameLayer;
        towel.Add<BoxCollider>().Size = new(5, 0.04f, 4);
        // The seats have to be stepped up to by 0.42, although the towel itself is only 0.04 high.
        foreach (var seat in towel.GetAllBelow<WorldRidableItem>())
            seat.StepUp = 0.42f;
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(towel.Position + new Vector3(-2.4f, 0, 1.9f) - eye))));
        Assert.Equal(0, Vector2.Distance(Vector2.Normalize(new(-2, -5)), walk.GetDirection(Vector2.Zero)), 0.05);
    }

    /// <summary>
    /// A second set of seats stands nearer to the eye, almost in the line of sight. From the player
    /// at X 5 the pouf lies at (-5, -5) and the nearer set at (-4.7, -2); the tolerance of 0.1
    /// keeps the two ways apart.
    /// </summary>
    [Fact]
    public void A_tap_on_furniture_means_its_own_seats_and_not_those_before_it()
    {
        var player = _yard.PlayerAt(5);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        Instantiate("Swings", manager, items).Position = new(0.3f, 0, -2);
        var pouf = Instantiate("Swings", manager, items);
        pouf.Position = new(0, 0, -5);
        pouf.Add<RoomFurniture>();
        AddCushion(pouf, new(0.5f));
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, items);
        var eye = new Vector3(0, 1.7f, 3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(pouf.Position - eye))));
        Assert.Equal(0, Vector2.Distance(Vector2.Normalize(new(-5, -5)), walk.GetDirection(Vector2.Zero)), 0.1);
    }

    /// <summary>
    /// The wall's near face is 0.2 before the seats. At a width of 0.5 it blocks the middle one
    /// alone, which is then left out. At a width of 6 it blocks all three, and then all are offered
    /// again. The order of the names is part of the check.
    /// </summary>
    [Theory]
    [InlineData(0.5f, "Left Right")]
    [InlineData(6, "Middle Left Right")] // or nobody could sit there at all
    public void Nobody_sits_down_before_a_wall_while_the_piece_has_other_seats(float wallWidth, string seats)
    {
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swings = Instantiate("Swings", manager, items);
        swings.Position = new(0, 0, -10);
        var wall = new SceneObject("Wall") { Layer = LayerValue.WorldStageLayer, Position = new(0, 1, -9.7f) }.Add<BoxCollider>();
        wall.Size = new(wallWidth, 4, 0.2f);
        _yard.App.Seconds(0.1f);
        Assert.Equal(seats, string.Join(' ', items.FindSeats().Select(static seat => seat.Name)));
    }

    /// <summary>
    /// The bed is turned by half a circle, and the wall is its child, so the wall's place is given
    /// in the bed's own axes. It is 3 wide around X -1 and so covers -2.5 to 0.5: the left and
    /// middle seats but not the right one. At 1.5 it is near enough to rule the middle out, at 3 it
    /// is not.
    /// </summary>
    [Theory]
    [InlineData(1.5f, "Right")]
    [InlineData(3, "Middle")]
    public void A_tap_on_the_side_of_a_bed_that_looks_at_a_wall_means_the_next_one_that_does_not(float wallDistance, string side)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var bed = Instantiate("Swings", manager, items);
        bed.Add<RoomFurniture>();
        bed.Position = player.Owner.Position + new Vector3(0, 0, -5);
        bed.Angles = new(0, 180, 0);
        AddCushion(bed, new(4, 0.9f, 1));
        // Before the seats in the middle and at the left.
        var wall = new SceneObject("Wall", bed) { Layer = LayerValue.WorldStageLayer, LocalPosition = new(-1, 1, wallDistance) };
        wall.Add<BoxCollider>().Size = new(3, 2, 0.1f);
        _yard.App.Seconds(0.1f);
        using var requests = items.OnRequestRide.ToLiveList();
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        // This point lies on top of the cushion, whose height of 0.9 reaches 0.45 above its
        // centre.
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(bed.Position + new Vector3(0, 0.45f, 0.3f) - eye))));
        WalkWhereLed(player, walk);
        Assert.Equal([side], requests.Select(static seat => seat.Name));
    }

    /// <summary>
    /// LeadBeside is given the seat that was lost, on the left. With the others free the walk ends
    /// at the middle one and requests it. With all taken there is no request; it ends 0.7 before
    /// the friend on the lost seat and reports that friend as met.
    /// </summary>
    [Theory]
    [InlineData(false, 0, 0)]
    [InlineData(true, -2, 0.7)]
    public void Whose_seat_a_friend_has_taken_is_led_to_the_next_one_or_before_the_friend(bool isFull, float x, float z)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swings = Instantiate("Swings", manager, items);
        swings.Position = player.Owner.Position + new Vector3(0, 0, -3);
        var lost = swings.Find("Left")!.Require<WorldRidableItem>();
        // Takes either all seats or just the lost one.
        foreach (var seat in swings.GetAllBelow<WorldRidableItem>().Where(seat => isFull || seat == lost))
            Seat(seat);
        _yard.App.Seconds(0.1f);
        WorldRidableItem? next = null;
        using var requests = items.OnRequestRide.Subscribe(seat => next = seat);
        var walk = new WorldTapWalk(player, items);
        using var met = walk.OnMet.ToLiveList();
        walk.LeadBeside(lost);
        var reached = WalkWhereLed(player, walk) - swings.Position;
        Assert.Equal(0, Vector2.Distance(new(x, z), new(reached.X, reached.Z)), 0.4);
        Assert.Equal(isFull ? null : "Middle", next?.Name);
        Assert.Equal(isFull ? [lost.Rider.CurrentValue!.Owner] : [], met);
    }

    /// <summary>
    /// The tapped ground lies 1.3 behind the row of seats, so the ray passes over that row at a
    /// height of 3 * 1.3 / 7.3, about 0.53, and at 0.82 of the sideways offset. That is 0.31 for
    /// 0.38, still covered by the seat, and 0.58 for 0.7, which is past it. With a friend on the
    /// seat the same 0.38 means the ground.
    /// </summary>
    [Theory]
    [InlineData(0, "Middle")]
    [InlineData(0.7f, null)]
    [InlineData(0.38f, "Middle")]
    [InlineData(0.38f, null, true)] // beside the friend who sits there
    public void A_tap_on_the_ground_means_a_seat_only_where_it_covers_that(float aside, string? seat, bool hasFriend = false)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swings = Instantiate("Swings", manager, items);
        swings.Position = player.Owner.Position + new Vector3(0, 0, -3);
        _yard.App.Seconds(0.1f);
        if (hasFriend)
            Seat(swings.Find("Middle")!.Require<WorldRidableItem>());
        WorldRidableItem? ridden = null;
        using var requests = items.OnRequestRide.Subscribe(item => ridden = item);
        var walk = new WorldTapWalk(player, items);
        var eye = player.Owner.Position + new Vector3(0, 3, 3);
        var ground = player.Owner.Position + new Vector3(aside, 0, -4.3f);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(ground - eye))));
        WalkWhereLed(player, walk);
        Assert.Equal(seat, ridden?.Name);
    }

    /// <summary>
    /// The left seat is moved to 0.76 from the middle, close enough to be offered in its place.
    /// Each change of the candidates adds what is offered at that moment: the left seat when the
    /// middle is taken, nothing when both are, and the middle again once it is freed.
    /// </summary>
    [Fact]
    public void Whoever_stands_at_the_taken_half_of_a_bench_is_offered_the_free_one()
    {
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var bench = Instantiate("Swings", manager, items);
        bench.Find("Left")!.LocalPosition = new(-0.76f, 0, 0);
        var taken = bench.Find("Middle")!.Require<WorldRidableItem>();
        // Set before the subscription below, so this first change is not in the list.
        taken.IsCandidate.Value = true;
        var offered = new List<string?>();
        using var changes = items.OnCandidateItemsChanged.Subscribe(_ => offered.Add(items.FindOffered()?.Name));
        Seat(taken);
        Seat(bench.Find("Left")!.Require<WorldRidableItem>());
        taken.ForceUnlock();
        Assert.Equal(["Left", null, "Middle"], offered);
    }

    /// <summary>
    /// The half turn puts the bench's back between the player and the seats, at about Z -2.04. The
    /// player is led to the place beside the taken left seat and has to come round to the front for
    /// it.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.6)]
    public void Whoever_comes_from_behind_a_bench_walks_round_it(float x)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var bench = Instantiate("Swings", manager, items);
        bench.Position = new(x, 0, -2.5f);
        bench.Angles = new(0, 180, 0);
        new SceneObject("Back", bench) { LocalPosition = new(0, 0.42f, -0.46f), Layer = LayerValue.MultiGameLayer }
            .Add<BoxCollider>()
            .Size = new(1.8f, 0.84f, 0.36f);
        var taken = bench.Find("Left")!.Require<WorldRidableItem>();
        Seat(taken);
        _yard.App.Seconds(0.1f);
        Vector3? seatedFrom = null;
        // Only the first request counts. If none came, reading the value below would throw and so
        // fail the test.
        using var requests = items.OnRequestRide.Subscribe(_ => seatedFrom ??= player.Owner.Position);
        var walk = new WorldTapWalk(player, items);
        walk.LeadBeside(taken);
        WalkWhereLed(player, walk);
        Assert.Equal(0, Vector3.Distance(seatedFrom!.Value, bench.Position), 0.4);
    }

    /// <summary>
    /// Tapping must not press the button by itself: the list of clicks is still empty after
    /// TryBegin. The click comes when the walk has reached the start place, and only if the button
    /// can be pressed then. The walk itself goes to the same place in both cases.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)] // a game is on
    public void A_tap_on_the_board_of_a_game_leads_there_and_starts_it(bool canStart)
    {
        var player = _yard.PlayerAt(-15);
        var board = App.Assets.Load<ObjectTemplate>("GameBoard")!.Create();
        board.Position = new(-15, 0, 5);
        var button = board.Find("StartButton")!.Require<Button>();
        button.Interactable = canStart;
        _yard.App.Seconds(0.1f);
        using var starts = button.Clicked.ToLiveList();
        var walk = new WorldTapWalk(player, new());
        Vector3 eye = new(-15, 2, -3);
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(new Vector3(-15, 1.5f, 5) - eye))));
        Assert.Empty(starts);
        Assert.Equal(0, Vector3.Distance(board.Find("StartPlace")!.Position, WalkWhereLed(player, walk)), 0.4);
        Assert.Equal(canStart ? 1 : 0, starts.Count);
    }

    /// <summary>
    /// The target lies at X -9, straight across the plate at X -5 that lights the lamp in
    /// StageTests. Getting there with the lamp unlit means the walk has gone round.
    /// </summary>
    [Fact]
    public void Whoever_is_led_past_a_plate_does_not_step_on_it()
    {
        var player = _yard.PlayerAt(-2);
        var walk = new WorldTapWalk(player, new());
        Assert.True(walk.TryBegin(new(new(-9, 3, 0), -Vector3.UnitY)));
        Assert.Equal(-9, WalkWhereLed(player, walk).X, 0.4);
        Assert.False(_yard.Root.Find("Lamp")!.Active);
    }

    /// <summary>
    /// The inner face of the box on each side is 0.3 beyond the given X: the centre is 0.35 beyond
    /// it and the box is 0.1 wide. The friend stands in the middle at Z -3, on the straight way to
    /// -6. The first two rows demand a smaller distance as the room shrinks; in the last the faces
    /// are at 0.4 on both sides, so touching is allowed but getting stuck is not.
    /// </summary>
    [Theory]
    [InlineData(9, 0.6f)]
    [InlineData(0.6f, 0.3f)] // a wall beside the friend leaves less room
    [InlineData(0.1f, 0, 0.1f)] // between two walls there is none
    public void Whoever_is_led_past_a_friend_goes_round_them_and_always_arrives(float wallX, float clearance, float otherWallX = 9)
    {
        foreach (var x in new[] { wallX + 0.35f, -otherWallX - 0.35f })
            new SceneObject("Side", _yard.Root) { Position = new(x, 1, -3), Layer = LayerValue.MultiGameLayer }
                .Add<BoxCollider>()
                .Size = new(0.1f, 2, 3);
        var player = _yard.PlayerAt(0);
        var friend = _yard.PlayerAt(0.1f);
        friend.Owner.Position = new(0, 0, -3);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new());
        walk.Begin(_yard.Root, new(0, 0, -6));
        var nearest = float.MaxValue;
        // Measured in every fixed step, as the smallest distance occurs in passing and would not
        // show in the final position.
        using var passing = player
            .Owner.Each(Stage.Fixed)
            .Subscribe(_ => nearest = Math.Min(nearest, Vector3.Distance(player.Owner.Position, friend.Owner.Position)));
        Assert.Equal(0, Vector3.Distance(new(0, 0, -6), WalkWhereLed(player, walk)), 0.4);
        // The upper bound rules out a wide detour as well.
        Assert.InRange(nearest, clearance, 1);
    }

    /// <summary>
    /// The two boxes are 6 wide around 3.35 and -3.35, so they leave a gap of 0.7 between X -0.35
    /// and 0.35. The friend stands right in it, and there is no way round them on either side.
    /// </summary>
    [Fact]
    public void A_friend_in_a_doorway_keeps_nobody_from_being_led_through()
    {
        foreach (var x in new[] { -3.35f, 3.35f })
            new SceneObject("Side", _yard.Root) { Position = new(x, 1, -3), Layer = LayerValue.MultiGameLayer }
                .Add<BoxCollider>()
                .Size = new(6, 2, 0.1f);
        var player = _yard.PlayerAt(0);
        _yard.PlayerAt(0.1f).Owner.Position = new(0, 0, -3);
        _yard.App.Seconds(0.1f);
        var walk = new WorldTapWalk(player, new());
        walk.Begin(_yard.Root, new(0, 0, -6));
        Assert.Equal(0, Vector3.Distance(new(0, 0, -6), WalkWhereLed(player, walk)), 0.4);
    }

    /// <summary>
    /// Walking straight ahead in this lane ends at the wall, at Z 1.75, but the target lies behind
    /// it at 3.8. The two boxes close the sides from Z 2.5 to 5.5, which leaves the far end as the
    /// way in.
    /// </summary>
    [Fact]
    public void Whoever_stands_behind_a_fence_is_led_in_through_its_entrance()
    {
        foreach (var x in new[] { -2, 2 })
            new SceneObject("Side", _yard.Root) { Position = new(x, 1, 4), Layer = LayerValue.MultiGameLayer }
                .Add<BoxCollider>()
                .Size = new(0.2f, 2, 3);
        var player = _yard.PlayerAt(Wall);
        var walk = new WorldTapWalk(player, new());
        walk.Begin(_yard.Root, new(0, 0, 3.8f));
        Assert.Equal(0, Vector3.Distance(new(0, 0, 3.8f), WalkWhereLed(player, walk)), 0.5);
    }

    /// <summary>
    /// Address must replace the walk to Z -6 that was begun just before. A friend at 4 is
    /// approached up to 0.7 and reported as met, without a profile. A friend at 0.9 is near enough
    /// already, so the player stays, and the friend is reported as both met and addressed.
    /// </summary>
    [Theory]
    [InlineData(4, 3.3, false)] // as near as one talks
    [InlineData(0.9, 0, true)] // who is near already stays, and gets the friend's profile
    public void A_tap_on_a_friend_leads_to_them_and_nowhere_else(float friendX, float x, bool opensProfile)
    {
        var player = _yard.PlayerAt(0);
        var friend = _yard.PlayerAt(friendX);
        var walk = new WorldTapWalk(player, new());
        using var met = walk.OnMet.ToLiveList();
        using var addressed = walk.OnAddressed.ToLiveList();
        walk.Begin(_yard.Root, new(0, 0, -6));
        walk.Address(friend, _yard.Root);
        Assert.Equal(0, Vector3.Distance(new(x, 0, 0), WalkWhereLed(player, walk)), 0.4);
        Assert.Equal([friend.Owner], met);
        Assert.Equal(opensProfile ? [friend] : [], addressed);
    }

    /// <summary>
    /// The friend sets off after the walk has begun and stops near Z -4. In the same area the
    /// player must end within 1.4 of them. When the friend's area changes, the player must not end
    /// up there, but the meeting is reported all the same.
    /// </summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)] // through a gate, to an area far away
    public void The_way_to_a_friend_who_walks_on_leads_to_where_they_stop(int friendsArea, bool isFollowed)
    {
        var player = _yard.PlayerAt(0);
        var friend = _yard.PlayerAt(4);
        var walk = new WorldTapWalk(player, new());
        using var met = walk.OnMet.ToLiveList();
        walk.GoTo(friend, _yard.Root);
        // Changed after GoTo, so the walk has to notice it on the way.
        friend.WarpComponentIndex = friendsArea;
        using var walking = friend.Owner.Each(Stage.Fixed).Subscribe(_ => friend.Walk(friend.Owner.Position.Z > -4 ? new(0, -2) : Vector2.Zero));
        var reached = WalkWhereLed(player, walk);
        Assert.Equal(isFollowed, Vector3.Distance(friend.Owner.Position, reached) < 1.4f);
        Assert.Equal([friend.Owner], met);
    }

    /// <summary>
    /// The seats are moved to 0.7 from one another, so left and middle are neighbours while left
    /// and right have a free seat between them. The profile has to open on the tap itself, as
    /// nobody walks here. The two heights aim at different parts of the same friend's body.
    /// </summary>
    [Theory]
    [InlineData("Left", "Middle", 1.05f, true)] // on the face
    [InlineData("Left", "Middle", 0.5f, true)]
    [InlineData("Left", "Right", 1.05f, false)] // the seat between them is free
    [InlineData(null, "Middle", 1.05f, false)] // beside whom the user wants to sit
    public void A_tap_on_a_friend_who_sits_opens_their_profile_for_who_sits_beside_them(string? own, string friends, float height, bool opensProfile)
    {
        var player = _yard.PlayerAt(0);
        using var manager = new WorldCameraManager(null!, null!);
        var items = new WorldRidableItemManager();
        var swings = Instantiate("Swings", manager, items);
        swings.Position = player.Owner.Position + new Vector3(0, 0, -3);
        swings.Find("Left")!.LocalPosition = new(-0.7f, 0, 0);
        swings.Find("Right")!.LocalPosition = new(0.7f, 0, 0);
        _yard.App.Seconds(0.1f);
        if (own is not null)
        {
            player.RidableItem = swings.Find(own)!.Require<WorldRidableItem>();
            player.RidableItem.Lock(player);
        }
        var friend = new SceneObject("Friend").Add<WorldPlayer>();
        var seat = swings.Find(friends)!.Require<WorldRidableItem>();
        seat.Lock(friend);
        var walk = new WorldTapWalk(player, items);
        using var addressed = walk.OnAddressed.ToLiveList();
        var eye = seat.TargetPoint.Position + new Vector3(0, 2, 4);
        // The body is a little behind the seat's target point, so the ray aims 0.3 back from it
        // and the given height above.
        var body = seat.TargetPoint.Position - 0.3f * seat.TargetPoint.Forward + height * Vector3.UnitY;
        Assert.True(walk.TryBegin(new(eye, Vector3.Normalize(body - eye))));
        Assert.Equal(opensProfile ? [friend] : [], addressed);
    }

    /// <summary>
    /// The half turn makes the friend's right point towards negative X, where the gate is, so the
    /// place on that side is ruled out and the one 0.9 towards positive X is expected. If somebody
    /// stands there, the place moves on by 0.9 along -Z, which is diagonally in front of the
    /// friend.
    /// </summary>
    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 0.9)] // somebody else stands there
    public void There_is_a_free_place_beside_a_friend_outside_the_gate(bool isTaken, float z)
    {
        const float besideGate = -3.2f;
        var friend = _yard.PlayerAt(besideGate);
        friend.Owner.Angles = new(0, 180, 0); // the friend's right is the gate
        if (isTaken)
            _yard.PlayerAt(besideGate + 0.9f);
        // The player who looks for a place waits at X 25, well out of the way.
        var place = new FreePlaces().FindBeside(friend.Owner, _yard.PlayerAt(GiftTable).Owner);
        Assert.Equal(0, Vector3.Distance(new(besideGate + 0.9f, 0, -z), place!.Value), 0.05);
    }

    /// <summary>
    /// Asks for the way anew in every fixed step and passes zero as the user's own steering, since
    /// anything else would end the led walk. Eight seconds at 2 units per second cover 16 units at
    /// most, so a test's target, detours included, has to lie within that. The result is where the
    /// player is then, arrived or not.
    /// </summary>
    private Vector3 WalkWhereLed(WorldPlayer player, WorldTapWalk walk)
    {
        using var walking = player.Owner.Each(Stage.Fixed).Subscribe(_ => player.Walk(2 * walk.GetDirection(Vector2.Zero)));
        _yard.App.Seconds(8);
        return player.Owner.Position;
    }

    /// <summary>
    /// In the air the camera offset cancels the height: 0.3 seconds after the leap it must be about
    /// minus the player's Y. Once the player has landed on the ledge the offset goes back to 0, so
    /// the camera has risen with them.
    /// </summary>
    [Fact]
    public void The_camera_does_not_follow_a_jump_but_follows_onto_a_ledge()
    {
        var player = _yard.PlayerAt(Ledge);
        _yard.Walk(player, Ahead, 1);
        player.Leap(4);
        var above = _yard.Walk(player, Ahead, 0.3f).Y;
        Assert.True(above > 0.5f);
        Assert.Equal(-above, player.CameraOffset.Y, 0.05);
        _yard.Walk(player, Ahead, 2);
        Assert.Equal(0, player.CameraOffset.Y, 0.01);
    }

    /// <summary>
    /// The owner jumps to its new position at once, while the visible body starts from the pose
    /// noted before and catches up within a second. A move by 9 is too far for that, so the body is
    /// there immediately.
    /// </summary>
    [Fact]
    public void A_remote_player_moves_smoothly_to_new_positions_unless_they_are_far_away()
    {
        var player = _yard.PlayerAt(Wall);
        var body = new SceneObject("Body", player.Owner);
        // Noted before the position is set, because GlideFrom needs to know where the player was
        // last seen.
        var stood = WorldPose.Of(player.Owner);
        player.SetPosition(new(1, 0, 0), useGlobalPosition: true);
        player.GlideFrom(stood, body);
        Assert.Equal(0, body.Position.X, 0.1);
        _yard.App.Seconds(1);
        Assert.Equal(1, body.Position.X, 0.001);
        player.SetPosition(new(9, 0, 0), useGlobalPosition: true);
        player.GlideFrom(stood, body);
        Assert.Equal(9, body.Position.X, 0.001);
    }

    /// <summary>
    /// A yaw of 180 puts the camera on the positive Z side of the player, where the wall stands.
    /// The wall holds it before 2 although the radius is 4. When the wall goes, the first step may
    /// reach 2.2 at most, and the full 4 comes only after many applications of the view.
    /// </summary>
    [Fact]
    public void The_camera_stays_in_front_of_a_wall_and_moves_back_smoothly_when_it_is_gone()
    {
        var player = _yard.PlayerAt(Wall).Owner;
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: true, cameraCollisionThreshold: 5, maxTpsRadius: 9);
        manager.SetTpsParameter(4, new(0, 1.5f, 0), new(0, 180));
        // Each call applies the view once and so also moves the smoothing on by a step.
        float Place()
        {
            manager.ApplyParameterToTransform(manager.Parameter, player, camera);
            return camera.Position.Z;
        }

        Assert.InRange(Place(), 1.8, 2);
        _yard.Root.Find("Wall")!.Active = false;
        _yard.App.Frames(2);
        Assert.InRange(Place(), 1.9, 2.2);
        Assert.Equal(4, Enumerable.Range(0, 120).Select(_ => Place()).ToList()[^1], 0.01);
    }

    /// <summary>
    /// The yaw of -90 is stored as 270, which lies within the allowed 0 to 360, instead of being
    /// cut off at 0. In the second view the camera would be at 0.3 + 3 * sin(-10°), about -0.22 and
    /// under the floor; it is held at 0.2 above it.
    /// </summary>
    [Fact]
    public void A_rooms_camera_turns_all_the_way_and_does_not_sink_into_the_floor()
    {
        var player = _yard.PlayerAt(0).Owner;
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetCameraClampData(
            new()
            {
                XClampData = new(-4, 4),
                YClampData = new(0, 3),
                ZClampData = new(-4, 7),
                XAngleClampData = new(-10, 60),
                YAngleClampData = new(0, 360),
            }
        );
        manager.SetTpsParameter(3, new(0, 1, 0), new(15, -90));
        Assert.Equal(270, manager.Parameter.Angle.Y);
        manager.SetTpsParameter(3, new(0, 0.3f, 0), new(-10, 180));
        manager.ApplyParameterToTransform(manager.Parameter, player, camera);
        Assert.Equal(0.2, camera.Position.Y - player.Position.Y, 0.01);
    }

    /// <summary>
    /// The chosen radius is 6 at a yaw of 0, so the camera stands behind the player on negative Z.
    /// A wall at 4 holds it at 4. A wall at 0.5 would bring it far too near, so it goes through to
    /// 2.6 instead. A framed view keeps its full 6 whatever the wall.
    /// </summary>
    [Theory]
    [InlineData(4, false, 4)]
    [InlineData(0.5f, false, 2.6f)] // the wall opens
    [InlineData(4, true, 6)] // the closet's sheet leaves no room for a nearer view
    public void A_rooms_camera_stays_before_a_wall_unless_the_user_would_fill_the_picture(float toWall, bool isFramed, float expected)
    {
        var player = _yard.PlayerAt(0).Owner;
        var camera = new SceneObject("Camera");
        using var manager = MakeRoomCamera(camera, player.Position.Z - toWall);
        manager.SetTpsParameter(6, new(0, 1, 0), new(0, 0));
        using var framed = isFramed ? manager.Frame(6, new(0, 1, 0), new(0, 0)) : null;
        manager.ApplyParameterToTransform(manager.Parameter, player, camera);
        Assert.Equal(expected, player.Position.Z - camera.Position.Z, 0.01);
    }

    /// <summary>
    /// Scales under 1 zoom out, so twenty notches press the camera against the limit at 4. One
    /// notch inwards must show at once, at 3.8; if the radius had gone on growing unseen behind the
    /// wall, the first notches back would change nothing.
    /// </summary>
    [Fact]
    public void Zooming_in_begins_where_a_wall_has_stopped_the_camera()
    {
        var player = _yard.PlayerAt(0).Owner;
        var camera = new SceneObject("Camera");
        using var manager = MakeRoomCamera(camera, player.Position.Z - 4);
        manager.SetTpsParameter(3, new(0, 1, 0), new(0, 0));
        Zoom(manager, player, 0.9f, notches: 20);
        Assert.Equal(4, player.Position.Z - camera.Position.Z, 0.01);
        Zoom(manager, player, 1.1f);
        Assert.Equal(3.8, player.Position.Z - camera.Position.Z, 0.01);
    }

    /// <summary>
    /// Zooming out first leaves the camera in front of the board, and zooming in starts from there
    /// and not from the chosen radius. But many notches outwards must not be caught for good: they
    /// bring it past the board to the largest radius, 8.
    /// </summary>
    [Fact]
    public void Zooming_out_leads_past_a_board_that_has_stopped_the_camera()
    {
        var player = _yard.PlayerAt(Wall).Owner;
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: true, cameraCollisionThreshold: 5, maxTpsRadius: 8);
        manager.SetTpsParameter(3, new(0, 1.5f, 0), new(0, 180));
        Zoom(manager, player, 0.9f);
        var stopped = camera.Position.Z;
        Assert.InRange(stopped, 1.8, 2);
        Zoom(manager, player, 1.1f);
        Assert.True(camera.Position.Z < stopped - 0.05f, "Zooming in begins where the board has stopped the camera.");
        Zoom(manager, player, 0.9f, notches: 100);
        Assert.Equal(8, camera.Position.Z, 0.01);
    }

    /// <summary>
    /// The camera begins closer than its radius of 3, held by the wall. The user then moves 0.05
    /// per frame towards it, 7.5 in all. The distance must still grow back to 3, within 0.06, so
    /// the smoothing has to keep up with a player in motion.
    /// </summary>
    [Fact]
    public void The_camera_returns_to_its_distance_while_a_carousel_carries_the_user_towards_it()
    {
        var player = _yard.PlayerAt(Wall).Owner;
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: true, cameraCollisionThreshold: 5, maxTpsRadius: 8);
        manager.SetTpsParameter(3, new(0, 1.5f, 0), new(0, 180));
        manager.ApplyParameterToTransform(manager.Parameter, player, camera);
        Assert.True(camera.Position.Z - player.Position.Z < 2.5f, "The wall stops the camera.");
        manager.PassesThroughThings = true;
        for (var frame = 0; frame < 150; frame++)
        {
            player.Position += 0.05f * Vector3.UnitZ;
            manager.ApplyParameterToTransform(manager.Parameter, player, camera);
        }
        Assert.Equal(3, camera.Position.Z - player.Position.Z, 0.06);
    }

    /// <summary>
    /// Works on the ground plane, with heights set to 0. The cross product of the unit line of
    /// sight with the way to the head gives the head's distance from that line, which must exceed
    /// the head's radius so that it does not cover the friend. The dot product keeps the friend
    /// within 14 degrees of the middle of the picture.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void A_view_turned_to_a_friend_shows_them_beside_the_users_head(float friendX)
    {
        const float headRadius = 0.3f;
        const float halfNarrowWindow = 14;
        var player = _yard.PlayerAt(0).Owner;
        var friend = player.Position + new Vector3(friendX, 0, 6);
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetTpsParameter(3, new(0, 1, 0), new(15, 0));
        manager.LookPast(player.Position, friend);
        manager.ApplyParameterToTransform(manager.Parameter, player, camera);

        var sight = Vector3.Normalize((friend - camera.Position) with { Y = 0 });
        var toHead = (player.Position - camera.Position) with { Y = 0 };
        Assert.True(Vector3.Cross(sight, toHead).Length() > headRadius);
        var ahead = Vector3.Normalize(camera.Forward with { Y = 0 });
        Assert.True(Vector3.Dot(sight, ahead) > MathF.Cos(float.DegreesToRadians(halfNarrowWindow)));
    }

    /// <summary>
    /// Dragging two fingers moves the look-at offset by more than 0.3. Zooming out a little keeps
    /// it, zooming far in brings it back to the user at 0, and zooming out again must find the
    /// moved offset within 0.01 and not stay centred.
    /// </summary>
    [Fact]
    public void Zooming_out_returns_to_the_moved_view_from_which_the_user_zoomed_in()
    {
        using var manager = MakeCameraManager();
        manager.KeepViewFree(manager.Parameter, MakeRider(), isRevealing: true);
        manager.UpdateCameraParameterByGesture(new(TouchCount: 2, Center: default, Movement: new(-200, 0), Scale: 1, Angle: 0));
        var moved = manager.Parameter.LookAtOffset;
        Assert.True(moved.X > 0.3f);
        Zoom(0.9f, 2);
        Assert.Equal(moved, manager.Parameter.LookAtOffset);
        Zoom(1.1f, 20);
        Assert.Equal(0, manager.Parameter.LookAtOffset.X, 0.01);
        Zoom(0.9f, 20);
        Assert.True(Vector3.Distance(moved, manager.Parameter.LookAtOffset) < 0.01f);

        // No notch may shift the offset by more than 0.5, so the way there and back has no jumps.
        void Zoom(float scale, int notches)
        {
            for (var notch = 0; notch < notches; notch++)
            {
                var before = manager.Parameter.LookAtOffset;
                manager.UpdateCameraParameterByGesture(new(TouchCount: 2, Center: default, Movement: default, scale, Angle: 0));
                Assert.InRange(Vector3.Distance(before, manager.Parameter.LookAtOffset), 0, 0.5f);
            }
        }
    }

    /// <summary>
    /// In a photo's view a single finger moves the look-at point and leaves the angle alone.
    /// ChosenParameter holds the user's own view throughout, and disposing the photo makes it the
    /// current one again.
    /// </summary>
    [Fact]
    public void One_finger_shifts_the_framed_photo_and_closing_it_restores_the_camera()
    {
        var camera = new SceneObject("Camera");
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetTpsParameter(4, new(0, 1.5f, 0), new(10, 170));
        var before = manager.Parameter;
        var photo = manager.FramePhoto(1, new(0, 1.2f, 0), new(5, 180));
        manager.UpdateCameraParameterByGesture(new(TouchCount: 1, Center: default, Movement: new(0, 50), Scale: 1, Angle: 0));
        Assert.Equal(new Vector2(5, 180), manager.Parameter.Angle);
        Assert.True(manager.Parameter.LookAtOffset.Y < 1.2f);
        Assert.Equal(before, manager.ChosenParameter); // which a room that closes meanwhile keeps
        photo.Dispose();
        Assert.Equal(before, manager.Parameter);
    }

    /// <summary>
    /// Framed views lie on top of each other, and the newest one shows. Disposing one further down
    /// must not change the picture: the seat goes while the draw is shown, and the draw goes while
    /// the next view is shown. When the last is gone, the user's own parameter and the virtual
    /// camera's priority of 0 are back.
    /// </summary>
    [Fact]
    public void Whoever_loses_their_seat_during_a_draw_keeps_its_view_and_has_their_own_again_after_it()
    {
        var camera = new SceneObject("Camera");
        var shown = camera.Add<VirtualCamera>();
        shown.Priority = 0;
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        var own = manager.Parameter;
        var seat = manager.Frame(5, new(0, 1.3f, 0), new(14, 0));
        var draw = manager.Frame(3, new(0, 1.1f, 0), new(5, 180));
        var drawn = manager.Parameter;
        seat.Dispose();
        Assert.Equal(drawn, manager.Parameter);
        // As when the closet goes on to other clothes.
        var next = manager.Frame(1, new(0, 1.2f, 0), new(5, 90));
        draw.Dispose();
        Assert.Equal(90, manager.Parameter.Angle.Y);
        next.Dispose();
        Assert.Equal((own, 0), (manager.Parameter, shown.Priority));
    }

    /// <summary>
    /// ClearIsDirty takes the present camera as what viewers already have. While the owner shares a
    /// rotation, the closet's view does not count as a change; without one it does. After closing,
    /// the camera is as it was at the clearing, so the flag falls again by itself.
    /// </summary>
    [Fact]
    public void Viewers_through_the_owners_camera_keep_their_view_while_the_owner_turns_to_the_closets()
    {
        using var manager = MakeCameraManager();
        var owner = MakeRider();
        using var sync = new WorldCameraSyncComponent(1, "cam", isSender: true, manager.CameraTransform, owner, manager);
        sync.ClearIsDirty();
        owner.SharedRotation = owner.Owner.Rotation;
        var closet = manager.Frame(1, new(0, 1.2f, 0), new(5, 90));
        Assert.False(sync.IsDirty);
        owner.SharedRotation = null;
        Assert.True(sync.IsDirty);
        closet.Dispose();
        Assert.False(sync.IsDirty);
    }

    /// <summary>
    /// The framed yaw turns along with the seat, from 180 to 270 for a quarter turn. The seat's own
    /// view lies hidden meanwhile but must have turned as well, so that after the closing it is 90
    /// further than before. A frame passes after each change so that the views can follow.
    /// </summary>
    [Fact]
    public void The_view_from_a_turning_seat_is_the_same_after_the_closet()
    {
        using var manager = MakeCameraManager();
        var carousel = MakeCarousel(manager);
        var rider = MakeRider();
        _yard.App.Frames();
        carousel.GetBelow<WorldRidableItem>()!.Lock(rider);
        var yaw = manager.Parameter.Angle.Y;

        using (manager.Frame(1, new(0, 1.2f, 0), new(5, 180)))
        {
            carousel.Angles = new(0, 90, 0);
            _yard.App.Frames();
            Assert.Equal(270, manager.Parameter.Angle.Y, 0.01);
        }
        _yard.App.Frames();
        Assert.Equal(yaw + 90, manager.Parameter.Angle.Y, 0.01);
    }

    /// <summary>
    /// The seat's view must be set up even though the rider is in first person when sitting down.
    /// It shows once the mode changes: one framed view is left after the closet's is disposed, and
    /// its yaw follows a quarter turn of the carousel.
    /// </summary>
    [Fact]
    public void Whoever_sits_down_in_first_person_has_the_seats_view_from_outside_too()
    {
        using var manager = MakeCameraManager();
        var carousel = MakeCarousel(manager);
        var rider = MakeRider();
        _yard.App.Frames();
        manager.SetCameraMode(WorldCameraMode.Fps);
        carousel.GetBelow<WorldRidableItem>()!.Lock(rider);
        _yard.App.Frames();
        using (manager.Frame(1, new(0, 1.2f, 0), new(5, 180))) // the closet's view
        {
            _yard.App.Frames();
            Assert.Equal(1, manager.Parameter.Radius);
        }

        manager.SetCameraMode(WorldCameraMode.Tps);
        _yard.App.Frames();
        var yaw = manager.Parameter.Angle.Y;
        Assert.Equal(1, manager.FramedViews);
        carousel.Angles = new(0, 90, 0);
        _yard.App.Frames();
        Assert.Equal(yaw + 90, manager.Parameter.Angle.Y, 0.01);
    }

    /// <summary>
    /// The board's opposite corners, half a unit from its centre in local axes, are projected to
    /// the screen and divided by the window's size, so 0 to 1 is the visible range. The larger
    /// value must reach 0.85, so the board nearly fills the window in at least one direction, in
    /// wide and in tall windows alike.
    /// </summary>
    [Theory]
    [InlineData(0.6f, 1, 0)]
    [InlineData(-1.5f, 2, 60)] // slanted, from its side
    public void Whoever_stands_before_a_board_sees_it_whole_until_they_walk_on(float x, float distance, float yaw)
    {
        using var manager = MakeCameraManager();
        var camera = manager.Camera.Owner;
        var board = new SceneObject("Page") { Position = new(0, 1.5f, 9), LocalScale = new(1.6f, 1.8f, 1) };
        board.Add<ViewTarget>();
        var user = new SceneObject("User") { Position = new(x, 0, 9 - distance), Angles = new(0, yaw, 0) };
        var player = user.Add<WorldPlayer>();
        manager.SetCameraMode(WorldCameraMode.Fps);
        var stepsAside = false;
        manager.LookAtTargetBefore(user, () => stepsAside);
        foreach (var window in new[] { new Vector2(1280, 800), new(540, 960), new(640, 900) })
        {
            App.Screen.SetSize((int)window.X, (int)window.Y);
            // Fitted anew after each change of the window's size, without storing the result in
            // the manager.
            manager.ApplyParameterToTransform(manager.FitToWindow(manager.Parameter, player), user, camera);
            var low = manager.Camera.ToScreen(Vector3.Transform(new(-0.5f, -0.5f, 0), board.LocalToWorld)).AsVector2() / window;
            var high = manager.Camera.ToScreen(Vector3.Transform(new(0.5f, 0.5f, 0), board.LocalToWorld)).AsVector2() / window;
            Assert.InRange(Math.Min(low.X, low.Y), 0, 0.5f);
            Assert.InRange(Math.Max(high.X, high.Y), 0.85f, 1);
        }

        // While the callback says that the user is stepping aside, moving keeps the board's view.
        // The same kind of move with the callback false ends it, and the camera is back above the
        // user's own X.
        stepsAside = true;
        user.Position += 0.3f * Vector3.UnitX;
        _yard.App.Frames(2);
        Assert.NotNull(manager.Parameter.LookAtPositionOrigin);
        stepsAside = false;
        user.Position -= 0.3f * Vector3.UnitZ;
        _yard.App.Frames(2);
        manager.ApplyParameterToTransform(manager.Parameter, user, camera);
        Assert.Equal(user.Position.X, camera.Position.X, 0.01);
    }

    /// <summary>
    /// The film is 3 wide and stands at Z 9, so it reaches from X -1.5 to 1.5. Friends at X 0 and
    /// 1.2 before it are in the way; those at X 3 or behind it at Z 11 are not. The rider counts as
    /// too near in all cases. The view has to be applied and then kept free before IsTooNear can
    /// answer.
    /// </summary>
    [Theory]
    [InlineData(0, 8, true)]
    [InlineData(1.2f, 8, true)]
    [InlineData(3, 8, false)] // beside the film
    [InlineData(0, 11, false)] // behind it
    public void Nobody_is_drawn_before_a_film_that_is_watched_from_a_seat(float x, float z, bool makesWay)
    {
        using var manager = MakeCameraManager();
        var film = new SceneObject("Film") { Position = new(0, 1.8f, 9), LocalScale = new(3, 1.8f, 1) }.Add<ViewTarget>();
        var rider = MakeRider();
        rider.Owner.Position = new(2, 0, 8);
        var friend = new SceneObject("Friend") { Position = new(x, 0, z) }.Add<WorldPlayer>();
        manager.SetCameraMode(WorldCameraMode.Fps);
        manager.LookAtWhole(film);
        manager.ApplyParameterToTransform(manager.Parameter, rider.Owner, manager.CameraTransform);
        manager.KeepViewFree(manager.Parameter, rider, isRevealing: false);
        Assert.Equal((true, makesWay), (manager.IsTooNear(rider), manager.IsTooNear(friend)));
    }

    /// <summary>
    /// Dragging far aside moves the camera from the place that shows the whole film to the user's
    /// eyes, about 1.5 above their feet, and ends the watching. Dragging back by the same amount
    /// must restore the same place to within 0.01 and begin it again.
    /// </summary>
    [Fact]
    public void Whoever_turns_away_from_a_film_looks_with_their_own_eyes_until_they_turn_back()
    {
        using var manager = MakeCameraManager();
        var film = new SceneObject("Film") { Position = new(0, 1.8f, 9), LocalScale = new(3, 1.8f, 1) }.Add<ViewTarget>();
        var user = new SceneObject("User") { Position = new(2, 0, 7) }.Add<WorldPlayer>();
        manager.LookAtWhole(film);
        var whole = Place();
        manager.UpdateCameraParameterByGesture(new(TouchCount: 1, Center: default, Movement: new(300, 0), Scale: 1, Angle: 0));
        var aside = Place();
        Assert.InRange(Vector3.Distance(aside, user.Owner.Position + 1.5f * Vector3.UnitY), 0, 0.25f);
        Assert.False(manager.IsWatching);
        manager.UpdateCameraParameterByGesture(new(TouchCount: 1, Center: default, Movement: new(-300, 0), Scale: 1, Angle: 0));
        Assert.Equal(0, Vector3.Distance(whole, Place()), 0.01);
        Assert.True(manager.IsWatching);

        Vector3 Place()
        {
            var view = manager.FitToWindow(manager.Parameter, user);
            manager.ApplyParameterToTransform(view, user.Owner, manager.CameraTransform);
            manager.KeepViewFree(manager.Parameter, user, isRevealing: false);
            return manager.CameraTransform.Position;
        }
    }

    /// <summary>
    /// The manager's yaw is the facing plus 180. A friend on the rider's right therefore gives
    /// facing + 90 + 180. Changing the mode there and back forgets the look aside, so facing 30
    /// gives 210. A very long drag is held at 140 aside, which gives 350, and that yaw has to
    /// outlast getting off.
    /// </summary>
    [Fact]
    public void A_rider_in_first_person_can_look_aside_and_still_looks_there_after_getting_off()
    {
        using var manager = MakeCameraManager();
        var seat = MakeCarousel(manager).GetBelow<WorldRidableItem>()!;
        var rider = MakeRider();
        _yard.App.Frames();
        seat.Lock(rider);
        manager.FreezeRotationYIfFps(true);
        manager.SetCameraMode(WorldCameraMode.Fps);
        var facing = rider.Owner.Angles.Y;
        var friend = new SceneObject("Friend") { Position = rider.FeetBelowHead + rider.Owner.Right }.Add<WorldPlayer>();
        manager.TurnHeadTo(rider, friend);
        manager.LookTo(facing); // as each frame does
        // Compared as a difference of angles, since the sum can pass 360.
        Assert.Equal(0, Rotations.Difference(facing + 90 + 180, manager.Parameter.Angle.Y), 0.01);
        manager.SetCameraMode(WorldCameraMode.Tps);
        manager.SetCameraMode(WorldCameraMode.Fps);
        manager.LookTo(30);
        Assert.Equal(30 + 180, manager.Parameter.Angle.Y, 0.01);
        manager.UpdateCameraParameterByGesture(new(TouchCount: 1, Center: default, Movement: new(2000, 0), Scale: 1, Angle: 0));
        manager.LookTo(30);
        Assert.Equal(30 + 180 + 140, manager.Parameter.Angle.Y, 0.01);
        seat.Unlock(rider);
        manager.FreezeRotationYIfFps(false);
        Assert.Equal(30 + 180 + 140, manager.Parameter.Angle.Y, 0.01);
    }

    /// <summary>
    /// Places are fractions of the window's width. A sum near 1 means that user and friend are
    /// equally far from the middle on opposite sides, such as 0.3 and 0.7; the distance between
    /// them must be 0.2 to 0.7, so they neither overlap nor leave the picture. When the friend gets
    /// off, the view stays as it is.
    /// </summary>
    [Fact]
    public void The_view_from_a_carousel_shows_the_user_and_the_friend_beside_them()
    {
        using var manager = MakeCameraManager();
        var carousel = Instantiate("Swings", manager);
        var rider = MakeRider();
        var friend = new SceneObject("Friend").Add<WorldPlayer>();
        _yard.App.Frames();
        carousel.Find("Middle")!.Require<WorldRidableItem>().Lock(rider);
        Assert.Equal(90, manager.Parameter.Angle.Y, 0.01);
        foreach (var side in new[] { "Left", "Right" })
        {
            var seat = carousel.Find(side)!.Require<WorldRidableItem>();
            seat.Lock(friend);
            manager.ApplyParameterToTransform(manager.Parameter, rider.Owner, manager.CameraTransform);
            var width = manager.Camera.PixelSize.X;
            var own = PlaceOf(rider.Owner) / width;
            var friends = PlaceOf(seat.Owner) / width;
            Assert.Equal(1, own + friends, 0.15);
            Assert.InRange(MathF.Abs(own - friends), 0.2, 0.7);
            var shown = manager.Parameter;
            seat.Unlock(friend);
            Assert.Equal(shown, manager.Parameter);
        }

        float PlaceOf(SceneObject feet) => manager.Camera.ToScreen(feet.Position + new Vector3(0, 1.2f, -0.3f)).X;
    }

    /// <summary>
    /// The scene's camera has the highest recommended priority and the user's own has 0. Framing a
    /// view must nevertheless bring the own camera to the front, and disposing it must hand the
    /// picture back to the scene's.
    /// </summary>
    [Fact]
    public void The_closets_camera_overrides_a_camera_recommended_by_the_scene()
    {
        var user = new SceneObject("User");
        var own = user.Add<VirtualCamera>();
        own.Priority = 0;
        var camera = new SceneObject("Camera", user);
        var brain = camera.Add<CameraBrain>();
        using var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        var recommended = new SceneObject("Moon").Add<VirtualCamera>();
        recommended.Priority = (int)WorldRecommendCameraPriority.Max;

        var closet = manager.Frame(2, default, default);
        _yard.App.Frames(2);
        Assert.Equal(own, brain.Showing);
        closet.Dispose();
        _yard.App.Frames(2);
        Assert.Equal(recommended, brain.Showing);
    }

    /// <summary>
    /// Puts a new friend on the seat. Both sides are set: the friend's own record of the seat and
    /// the lock on the seat itself.
    /// </summary>
    private static void Seat(WorldRidableItem seat)
    {
        var friend = new SceneObject("Friend").Add<WorldPlayer>();
        friend.RidableItem = seat;
        seat.Lock(friend);
    }

    /// <summary>
    /// Has a renderer but no collider, so a tap finds it by its drawn shape. The size is applied as
    /// the scale of the cube.
    /// </summary>
    private static void AddCushion(SceneObject furniture, Vector3 size) =>
        new SceneObject("Cushion", furniture) { Layer = LayerValue.MultiGameLayer, LocalScale = size }
            .Add<MeshRenderer>()
            .Mesh = App.Assets.Load<Mesh>("Engine/Cube");

    /// <summary>
    /// The view is applied after each notch, so that the next one starts from where a wall has left
    /// the camera.
    /// </summary>
    private static void Zoom(WorldCameraManager manager, SceneObject player, float scale, int notches = 1)
    {
        for (var notch = 0; notch < notches; notch++)
        {
            manager.UpdateCameraParameterByGesture(new(TouchCount: 0, Center: default, Movement: default, Scale: scale, Angle: 0));
            manager.ApplyParameterToTransform(manager.Parameter, player, manager.CameraTransform);
        }
    }

    /// <summary>The user's own avatar.</summary>
    private static WorldPlayer MakeRider()
    {
        // Set up as the user's own avatar, while the yard's players are set up as others, and
        // without any template.
        var rider = new SceneObject("Rider").Add<WorldPlayer>();
        rider.SetupWorldPlayer(new("user", 1, WorldMatchMemberRole.Owner), isMyAvatar: true);
        return rider;
    }

    /// <summary>
    /// The limits on X, Y, Z and the angles are those of a room; MinCameraZ is the wall behind the
    /// player, in world coordinates, so callers subtract a distance from the player's Z.
    /// </summary>
    private static WorldCameraManager MakeRoomCamera(SceneObject camera, float minCameraZ)
    {
        var manager = new WorldCameraManager(null!, null!);
        manager.Register(camera.Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        manager.SetCameraClampData(
            new()
            {
                XClampData = new(-4, 4),
                YClampData = new(0, 3),
                ZClampData = new(-4, 7),
                XAngleClampData = new(-10, 60),
                YAngleClampData = new(0, 360),
                MinCameraZ = minCameraZ,
            }
        );
        return manager;
    }

    /// <summary>
    /// Collision is off, so the tests that use it see the view as set, undisturbed by the yard's
    /// walls.
    /// </summary>
    private static WorldCameraManager MakeCameraManager()
    {
        var manager = new WorldCameraManager(null!, null!);
        manager.Register(new SceneObject("Camera").Add<Camera>(), enableCameraCollision: false, cameraCollisionThreshold: 0, maxTpsRadius: 9);
        return manager;
    }

    private static SceneObject MakeCarousel(WorldCameraManager manager) => Instantiate("Carousel", manager);

    /// <summary>
    /// Objects that must find each other's seats need the same item manager; without one, the
    /// template gets a manager of its own.
    /// </summary>
    private static SceneObject Instantiate(string name, WorldCameraManager manager, WorldRidableItemManager? items = null)
    {
        var container = new Container();
        container.Bind<WorldCameraManager>().ToInstance(manager);
        container.Bind<WorldRidableItemManager>().ToInstance(items ?? new());
        return container.Instantiate(App.Assets.Load<ObjectTemplate>(name)!);
    }
}
