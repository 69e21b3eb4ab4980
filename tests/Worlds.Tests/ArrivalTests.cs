/*
 * Loads worlds into a running app and walks a player through them, to check that taps and set
 * goals lead where they should. Most tests share one path: Load makes the stage, TryStand puts the
 * player on a free place, LookAt gives the line of sight or null if something hides the target,
 * and Lead taps along it and steps the app, with Arrives judging benches, gates and plates. Places
 * without room or sight are skipped, so those tests also check how many tries were left. Each try
 * moves the same player, so whatever reads their position must come after they are placed.
 */
namespace Tesmira.Worlds;

/// <summary>Whoever taps a bench or a gate of a real world arrives there, from every side.</summary>
public sealed class ArrivalTests : IDisposable
{
    private const float Speed = 3;
    private const float TimeoutSeconds = 10;
    private const float CameraDistance = 4;

    /// <summary>Where people aim: at the back of a bench, and at the round picture over a gate, before treetops.</summary>
    private const float BackHeight = 0.7f;
    private const float EmblemHeight = 2.7f;

    /// <summary>A stool beside a bench is as good.</summary>
    private const float BenchReach = 1.5f;

    /// <summary>From the middle of a gate to where it takes somebody through.</summary>
    private const float GateWidth = 0.45f;

    /// <summary>Its middle, and its white edge all around.</summary>
    private static readonly Vector3[] PartsOfPlate =
    [
        new(0, 0.06f, 0),
        new(0.44f, 0.06f, 0),
        new(-0.44f, 0.06f, 0),
        new(0, 0.06f, 0.44f),
        new(0, 0.06f, -0.44f),
    ];

    /// <summary>Its middle, both upper corners and the lower edge, in widths and heights of its face.</summary>
    private static readonly Vector2[] PartsOfBoard = [new(0, 0), new(0.4f, 0.45f), new(-0.4f, 0.45f), new(0, -0.45f)];

    /// <summary>The floor, its corners, what is below it, the wall and the roof.</summary>
    private static readonly Vector3[] PartsOfStage =
    [
        new(0, 0.5f, 0),
        new(1.4f, 0.5f, 1.2f),
        new(-1.4f, 0.5f, 1.2f),
        new(0, 0, 0),
        new(0, 1.7f, -1.5f),
        new(1.2f, 1.2f, -1.5f),
        new(0, 2.98f, 0),
    ];
    /// <summary>
    /// A little below the floor at 0.5, so that standing on it passes, and well above the ground at
    /// 0.
    /// </summary>
    private const float MinFloorOfStage = 0.4f;

    /// <summary>Beyond it is the fence.</summary>
    private const float ParkRadius = 11.5f;

    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;
    private readonly TestApp _app;
    private readonly WorldRidableItemManager _items = new();
    private readonly WorldCameraManager _cameras = new(null!, null!);
    private readonly FreePlaces _places = new();
    private readonly WorldPlayer _player;

    /// <summary>
    /// The test framework makes a new instance for each case, so folder, app and player are not
    /// shared between cases. The folder is filled before the app starts, as it is one of the app's
    /// asset roots.
    /// </summary>
    public ArrivalTests()
    {
        PhysicalWorld.Write(_folder);
        _app = TestApp.Start(TestYard.Options with { AssetRoots = [.. TestYard.Options.AssetRoots, _folder] });
        _player = App.Assets.Load<ObjectTemplate>("Player")!.Create().Require<WorldPlayer>();
        _player.SetupWorldPlayer(new("user", 1, WorldMatchMemberRole.Visitor), isMyAvatar: false);
    }

    public void Dispose()
    {
        // The app ends before the folder that it has as an asset root is deleted.
        _app.Dispose();
        _cameras.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// Tries each gate and bench from eight sides, 0 to 315 degrees. Failures are collected rather
    /// than thrown, so one run names them all.
    /// </summary>
    [Theory]
    [InlineData("world_lobby", 2.5f)]
    [InlineData("world_lobby", 6)]
    [InlineData("world_beach", 2.5f)]
    public void Whoever_taps_a_bench_sits_down_and_whoever_taps_a_gate_goes_through(string world, float distance)
    {
        var stage = Load(world);
        var gates = stage.GetAllBelow<WalkTarget>().Select(static gate => gate.Owner).Where(static thing => thing.Find("Glitter") != null);
        // Seats are found one by one, so a bench with several would come up several times without
        // Distinct.
        var benches = _items.FindSeats().Select(static seat => seat.Owner.Parent!).Where(static thing => thing.Name.EndsWith("Bench")).Distinct();
        var tries = 0;
        var failures = new List<string>();
        foreach (var thing in gates.Concat(benches))
            for (var angle = 0; angle < 360; angle += 45)
                if (TryStand(thing, angle, distance) && LookAt(thing, AimOf(thing) * Vector3.UnitY, angle) is { } sight)
                {
                    tries++;
                    if (!Arrives(thing, sight))
                        failures.Add($"{thing.Name}, from {angle} degrees, ended at {_player.Owner.Position}");
                }
        Assert.Equal("", string.Join("\n", failures));
        // Without a lower bound the test would pass even if each place were skipped and nothing
        // had been tapped.
        Assert.InRange(tries, 10, 1000);
    }

    [Fact]
    public void A_tap_on_the_ground_that_one_sees_past_the_fountain_leads_there()
    {
        Load("world_lobby");
        Vector3 eye = new(0, 2.2f, -8);
        Vector3 behind = new(1.6f, 0, 5);
        _player.SetPosition(new(0, 0, -4), useGlobalPosition: true);
        _app.Frames(2);
        var walk = new WorldTapWalk(_player, _items);
        // The eye is 4 behind the player, and the ray points at the goal on the ground, so the tap
        // itself has to find that spot; no goal is handed over.
        walk.TryBegin(new(eye, Vector3.Normalize(behind - eye)));
        using var walking = _player.Owner.Each(Stage.Fixed).Subscribe(_ => _player.Walk(Speed * walk.GetDirection(Vector2.Zero)));

        _app.Seconds(TimeoutSeconds);

        Assert.InRange(Vector3.Distance(_player.Owner.Position, behind), 0, 1);
    }

    /// <summary>
    /// The numbers are the start (x, z), the goal (x, y, z) and how far from it the player may end.
    /// The last case allows 5 because its goal cannot be reached: what matters there is that the
    /// player gives up.
    /// </summary>
    [Theory]
    [InlineData("world_lobby", 6, -8, 7, 0, 2, 0.5f)] // out of the star garden, whose entrance is on the other side
    [InlineData("world_lobby", 7, 2, 6, 0, -8, 0.5f)]
    [InlineData("world_lobby", 5.2f, 2.2f, 6.7f, 0.5f, 6.5f, 0.5f)] // onto the bandstand, past the corner beside its step
    [InlineData("world_lobby", 7.6f, 4.6f, 6.7f, 0.5f, 6.5f, 0.5f)]
    [InlineData("world_lobby", 5.25f, 4.46f, 6.7f, 0.5f, 6.5f, 0.5f)] // out of that corner
    [InlineData("world_beach", 0, 5, 1.6f, 0.6f, -6.1f, 0.7f)] // the top of the die, behind a bench and the fire
    [InlineData("world_beach", 0, -5, 0, 0, -12, 5)] // beyond the fence, where no way leads
    public void Whoever_is_led_goes_round_what_is_in_the_way_and_never_runs_on_the_spot(
        string world,
        float x,
        float z,
        float toX,
        float toY,
        float toZ,
        float maxLeft
    )
    {
        var stage = Load(world);
        Vector3 goal = new(toX, toY, toZ);
        // A race is on, or the player is inside.
        if (stage.Find("Bar") is { } bar)
            bar.Active = false;
        _player.SetPosition(new(x, 0, z), useGlobalPosition: true);
        _app.Frames(2);
        var walk = new WorldTapWalk(_player, _items);
        walk.Begin(stage, goal);
        // Kept outside the handler so that the loop below can tell a player who wants to walk from
        // one who has stopped.
        var direction = Vector2.Zero;
        using var walking = _player
            .Owner.Each(Stage.Fixed)
            .Subscribe(_ =>
            {
                direction = walk.GetDirection(Vector2.Zero);
                _player.Walk(Speed * direction);
            });
        var secondsOnTheSpot = 0f;
        for (var seconds = 0f; seconds < TimeoutSeconds; seconds += 0.1f)
        {
            var stood = _player.Owner.Position;
            _app.Seconds(0.1f);
            // At full speed 0.1 seconds cover 0.3, so less than 0.05 means running against
            // something. A player without a direction is resting, which is not counted.
            if (direction != Vector2.Zero && Vector3.Distance(stood, _player.Owner.Position) < 0.05f)
                secondsOnTheSpot += 0.1f;
        }

        // The height is replaced by that of the goal, so only the distance along the ground
        // counts.
        Assert.InRange(Vector3.Distance(_player.Owner.Position with { Y = toY }, goal), 0, maxLeft);
        // The walk must have ended by itself, at an unreachable goal too, instead of pushing on
        // until the time is up.
        Assert.Equal(Vector2.Zero, direction);
        Assert.InRange(secondsOnTheSpot, 0, 0.6f);
    }

    /// <summary>
    /// The goal hangs on a carousel made here, not the one of the stage. At 90 degrees a second it
    /// goes round in 4 seconds, two and a half times within the test; at 0 it stays where it is.
    /// </summary>
    [Theory]
    [InlineData(-3.9f, -8, -4.6f, 4.9f, 90)] // a seat of the carousel
    [InlineData(-3.9f, -8, -4, -3, 0)]
    [InlineData(-1.5f, -8, -7, -4, 0)]
    [InlineData(-3.2f, -3.5f, -3.4f, -8.5f, 0)]
    public void Whoever_is_led_past_the_plates_of_the_park_steps_on_none(float x, float z, float toX, float toZ, float degreesPerSecond)
    {
        var stage = Load("world_lobby");
        var plates = stage.GetAllBelow<WalkTarget>().Where(static plate => plate.Owner.Name.EndsWith("Panel")).ToList();
        // ConvertAll works at once, unlike Select, so each plate has its counter before the player
        // is placed and begins to walk.
        var steps = plates.ConvertAll(static plate => plate.Owner.Add<Entries>());
        _player.SetPosition(new(x, 0, z), useGlobalPosition: true);
        _app.Frames(2);
        var carousel = new SceneObject("Carousel") { Position = new(-4.6f, 0, 6.6f) };
        var goal = new SceneObject("Goal", carousel) { Position = new(toX, 0, toZ) };
        var walk = new WorldTapWalk(_player, _items);
        walk.Begin(goal, goal.Position);
        // The closest approach is kept rather than the last distance, since a turning goal can
        // move away again after the player has come near.
        var nearest = float.MaxValue;
        using var walking = _player
            .Owner.Each(Stage.Fixed)
            .Subscribe(_ =>
            {
                carousel.Angles += new Vector3(0, degreesPerSecond * App.Time.FixedStep, 0);
                _player.Walk(Speed * walk.GetDirection(Vector2.Zero));
                nearest = Math.Min(nearest, Vector3.Distance(_player.Owner.Position, goal.Position));
            });

        _app.Seconds(TimeoutSeconds);

        Assert.InRange(nearest, 0, 1.6f);
        Assert.Equal(0, steps.Sum(static plate => plate.Count));
    }

    /// <summary>
    /// Leaves a begun walk pending while the player is seated by other means. Going on with that
    /// walk must not ask for them to get off the seat they have just taken.
    /// </summary>
    [Fact]
    public void Whoever_sits_down_by_the_button_before_they_are_led_to_the_seat_stays_there()
    {
        Load("world_lobby");
        var seat = _items.FindSeats().First();
        _player.SetPosition(seat.TargetPoint.Position + 2 * seat.TargetPoint.Forward, useGlobalPosition: true);
        _app.Frames(2);
        var walk = new WorldTapWalk(_player, _items);
        var middle = seat.TargetPoint.Position - 0.3f * seat.TargetPoint.Forward;
        // The tap comes from 2 above, straight down, at a point 0.3 behind the seat's target
        // point.
        Assert.True(walk.TryBegin(new(middle + 2 * Vector3.UnitY, -Vector3.UnitY)));
        // Shows that a walk is really under way. Otherwise the zero at the end would prove
        // nothing.
        Assert.NotEqual(Vector2.Zero, walk.GetDirection(Vector2.Zero));
        var requests = 0;
        using var getsOff = _items.OnRequestGetOff.Subscribe(_ => requests++);

        // Seated directly, not through a ride request from the walk, which therefore still has its
        // goal.
        seat.Lock(_player);
        _player.RidableItem = seat;
        // Asked twice, so that a request raised only on the second call is caught as well.
        walk.GetDirection(Vector2.Zero);
        walk.GetDirection(Vector2.Zero);

        Assert.Equal(0, requests);
    }

    [Fact]
    public void Whoever_taps_the_gate_in_which_they_stand_enters_again()
    {
        var gate = App.Assets.Load<ObjectTemplate>(MyResources.Root + "MultiGames/dunmere/Prefabs/Gate.prefab")!.Create();
        var entries = gate.Add<Entries>();
        _player.SetPosition(gate.Position, useGlobalPosition: true);
        // Gives physics time to report the first entry. The count of 1 is the premise for what
        // follows.
        _app.Frames(5);
        Assert.Equal(1, entries.Count);

        var walk = new WorldTapWalk(_player, _items);
        // No frame runs between this tap and the count of 2, so the second entry has to come from
        // TryBegin itself and not from physics.
        var isTaken = walk.TryBegin(new(new(0, EmblemHeight, 3), -Vector3.UnitZ));

        Assert.True(isTaken);
        Assert.Equal(2, entries.Count);
    }

    [Theory]
    [InlineData("world_lobby")]
    [InlineData("world_beach")]
    public void Whoever_taps_any_part_of_a_plate_steps_on_it(string world)
    {
        var targets = Load(world).GetAllBelow<WalkTarget>().Select(static target => target.Owner);
        var plates = targets.Where(static thing => thing.Name.EndsWith("Panel") || thing.Name.EndsWith("Plate"));
        var tries = 0;
        var failures = new List<string>();
        // Up to 15 tries for a plate: three angles times five parts. TryStand has to be the first
        // condition, because the ones after it read the position it gives the player. Places on a
        // plate, or with a plate in the way, are skipped, as the player would touch one before the
        // walk had shown anything.
        foreach (var plate in plates)
        foreach (var angle in new[] { 60, 150, 285 })
        foreach (var part in PartsOfPlate)
            if (
                TryStand(plate, angle, 2)
                && !_places.IsOnPlate(_player.Owner.Position)
                && !_places.CrossesPlate(_player.Owner.Position, plate.Position)
                && LookAt(plate, part, angle) is { } sight
            )
            {
                tries++;
                if (!Arrives(plate, sight))
                    failures.Add($"{plate.Name} at {part}, from {angle} degrees, ended at {_player.Owner.Position - plate.Position}");
            }
        Assert.Equal("", string.Join("\n", failures));
        Assert.InRange(tries, 20, 1000);
    }

    [Theory]
    [InlineData("world_lobby", 2.5f)]
    [InlineData("world_lobby", 5)]
    [InlineData("world_beach", 3.5f)]
    public void Whoever_taps_any_part_of_a_board_comes_to_its_front(string world, float distance)
    {
        // Only boards that belong to a whole thing which is not a walk target itself: a tap on one
        // of those leads into it, not before its face.
        var boards = Load(world)
            .GetAllBelow<ViewTarget>()
            .Where(static board => board.Owner.GetAbove<WholeThing>() is { } whole && whole.Owner.Get<WalkTarget>() is null);
        var tries = 0;
        var failures = new List<string>();
        foreach (var board in boards)
        foreach (var angle in new[] { 0, 50, 130, 210, 310 })
        foreach (var part in PartsOfBoard)
        {
            var thing = board.Owner.GetAbove<WholeThing>()!.Owner;
            var face = board.Owner;
            // Parts are fractions of the face. On a board 2 wide and 1 high, (0.4, 0.45) is 0.8 to
            // the right and 0.45 up from its middle.
            var point = face.Position + part.X * board.Size.X * face.Right + part.Y * board.Size.Y * face.Up;
            if (!TryStand(thing, angle, distance) || LookAt(thing, point - thing.Position, angle) is not { } sight)
                continue;
            tries++;
            // A condition that is never met makes Lead run for its full time, so what is judged is
            // where the player comes to rest and not a place they only pass.
            Lead(sight, static () => false);
            if (!board.IsBefore(_player.Owner.Position))
                failures.Add($"{thing.Name} at {part}, from {angle} degrees, ended at {_player.Owner.Position - thing.Position}");
        }
        Assert.Equal("", string.Join("\n", failures));
        Assert.InRange(tries, 10, 1000);
    }

    /// <summary>
    /// Starts from twelve sides and aims at seven parts from each. What counts is the height at the
    /// end, not the place on the floor.
    /// </summary>
    [Theory]
    [InlineData(3.2f)]
    [InlineData(6)]
    public void Whoever_taps_any_part_of_a_stage_comes_up_onto_it(float distance)
    {
        var stage = Load("world_lobby").Find("Bandstand")!;
        var tries = 0;
        var failures = new List<string>();
        for (var angle = 0; angle < 360; angle += 30)
            foreach (var part in PartsOfStage)
            {
                var way = Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, angle, 0));
                // Unlike TryStand this does not ask whether the way is open, so the player may
                // have to go round something. Places farther than ParkRadius from the world's
                // origin are left out.
                if (_places.FindRoom(stage.Position + distance * way) is not { } place || place.Length() > ParkRadius)
                    continue;
                _player.SetPosition(place, useGlobalPosition: true);
                _player.Rigidbody.Velocity = Vector3.Zero;
                _app.Frames(2);
                // The part is given in the stage's own axes. It is brought into the world first
                // and then made an offset, because LookAt adds it to the stage's position.
                if (LookAt(stage, Vector3.Transform(part, stage.LocalToWorld) - stage.Position, angle) is not { } sight)
                    continue;
                tries++;
                Lead(sight, static () => false);
                if (_player.Owner.Position.Y < MinFloorOfStage)
                    failures.Add($"{part}, from {angle} degrees, ended at {_player.Owner.Position}");
            }
        Assert.Equal("", string.Join("\n", failures));
        Assert.InRange(tries, 20, 1000);
    }

    [Fact]
    public void Whoever_taps_the_back_of_a_seat_of_the_turning_carousel_from_afar_sits_down_there()
    {
        var carousel = Load("world_lobby").Find("Carousel")!;
        var floor = carousel.Find("Floor")!;
        // Turns the floor by 20 degrees a second, with the seats on it, also while the player is
        // on the way.
        using var turning = floor.Each(Stage.Fixed).Subscribe(_ => floor.Angles += new Vector3(0, 20 * App.Time.FixedStep, 0));
        _player.SetPosition(new(4, 0, 5), useGlobalPosition: true);
        _app.Frames(2);
        // An amount of 1.5 goes past the player: with the carousel at 0 and the player at 10, the
        // eye is at 15, looking over them.
        var eye = 2.3f * Vector3.UnitY + Vector3.Lerp(carousel.Position, _player.Owner.Position, 1.5f);
        var seat = floor.Find("CarouselSeat3")!;
        // Where the back is now. The ray stays fixed while the seat turns on, so the walk has to
        // follow the seat and not the tapped point.
        var back = seat.Position - 0.7f * seat.Forward + 0.8f * Vector3.UnitY;

        // A ride request counts from a seat up to 4 away from this one, instead of the usual 1.5.
        Assert.True(Arrives(seat, new(eye, Vector3.Normalize(back - eye)), reach: 4));
    }

    [Fact]
    public void Whoever_walks_into_the_sea_stands_still_where_it_gets_deep()
    {
        Load("world_beach");
        _player.SetPosition(new(-6, 0, 0), useGlobalPosition: true);
        // The direction has length 1 (0.64 + 0.36), so this is full speed, and it is still being
        // asked for when the test looks: something other than the walker has to stop them.
        using var walking = _player.Owner.Each(Stage.Fixed).Subscribe(_ => _player.Walk(Speed * new Vector2(-0.8f, 0.6f)));
        _app.Seconds(3);
        Assert.True(_player.StandsStill);
    }

    private SceneObject Load(string world)
    {
        var container = new Container();
        // Bound before the stage is made, so that its parts get the same managers that the tests
        // and the walks use.
        container.Bind<WorldCameraManager>().ToInstance(_cameras);
        container.Bind<WorldRidableItemManager>().ToInstance(_items);
        var stage = container.Instantiate(App.Assets.Load<ObjectTemplate>(MyResources.Root + $"MultiGames/{world}/Stage.prefab")!);
        _app.Frames(2);
        return stage;
    }

    /// <returns>False where nobody can stand, or where a hedge is in between.</returns>
    private bool TryStand(SceneObject thing, float angle, float distance)
    {
        var way = Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, angle, 0));
        // FindRoom may answer with a place other than the one asked for; the player is put on the
        // place it returns.
        if (_places.FindRoom(thing.Position + distance * way) is not { } place || !_places.IsOpen(thing.Position, place))
            return false;
        _player.SetPosition(place, useGlobalPosition: true);
        // The player may still be moving from the try before, and would drift off the new place.
        _player.Rigidbody.Velocity = Vector3.Zero;
        _app.Frames(2);
        return true;
    }

    /// <summary>
    /// Expects a gate or a bench: whatever is not a walk target is aimed at as a bench.
    /// </summary>
    private static float AimOf(SceneObject thing) => thing.Get<WalkTarget>() is null ? BackHeight : EmblemHeight;

    /// <summary>The line of sight from behind the player to a point of the thing; null if something else hides it.</summary>
    private Ray? LookAt(SceneObject thing, Vector3 part, float angle)
    {
        var eye = _player.Owner.Position + 1.3f * Vector3.UnitY + CameraDistance * WorldCameraManager.OutwardAt(new(14, angle + 180));
        // The part is an offset along the world's axes and does not turn with the thing. Callers
        // with points in a thing's own axes convert them first.
        var way = thing.Position + part - eye;
        var ray = new Ray(eye, Vector3.Normalize(way));
        var hits = new RayHit[16];
        // The cast ends at the point itself, so nothing behind it can hide it.
        var count = App.Physics.CastAll(ray, hits, way.Length(), WorldLayerMask.PlayerCollisionLayerMask);
        // The thing's own parts, the player and whatever carries a tag do not hide the point. One
        // other hit is enough to do so.
        var isHidden = hits.Take(count).Any(hit => hit.Collider.Owner is var met && !met.IsBelow(thing) && met != _player.Owner && met.Tag == "");
        return isHidden ? null : ray;
    }

    /// <summary>
    /// Two ways to arrive: a seat within reach asks for a ride, or the player comes within 0.45 of
    /// a walk target. The request is enough, as nobody is seated here. Once seen it is remembered,
    /// so that a later request from another seat cannot undo it.
    /// </summary>
    private bool Arrives(SceneObject thing, Ray sight, float reach = BenchReach)
    {
        var hasSatDown = false;
        using var rides = _items.OnRequestRide.Subscribe(seat => hasSatDown |= Vector3.Distance(seat.Owner.Position, thing.Position) < reach);
        return Lead(
            sight,
            () => hasSatDown || (thing.Get<WalkTarget>() is not null && Vector3.Distance(_player.Owner.Position, thing.Position) < GateWidth)
        );
    }

    /// <summary>Taps there, and goes where that leads.</summary>
    /// <returns>Whether the player has arrived in time.</returns>
    private bool Lead(Ray sight, Func<bool> hasArrived)
    {
        var walk = new WorldTapWalk(_player, _items);
        // The result is not needed: a tap that leads nowhere shows in the player not arriving.
        walk.TryBegin(sight);
        // Ends when this method returns, so the next try is not steered by the walk of this one.
        using var walking = _player.Owner.Each(Stage.Fixed).Subscribe(_ => _player.Walk(Speed * walk.GetDirection(Vector2.Zero)));
        for (var seconds = 0f; seconds < TimeoutSeconds; seconds += 0.1f)
        {
            _app.Seconds(0.1f);
            // Asked every 0.1 seconds, in which the player covers about 0.3. That is short enough
            // not to miss someone crossing the middle of a gate, which is 0.9 from edge to edge.
            if (hasArrived())
                return true;
        }
        return false;
    }

    /// <summary>
    /// Counts how often a player enters the thing it is added to. The same player entering again
    /// counts again, which the test of the gate relies on.
    /// </summary>
    private sealed class Entries : WorldTriggerItemBase
    {
        public int Count { get; private set; }

        protected override void OnTriggerEntered(WorldPlayer player) => Count++;
    }
}
