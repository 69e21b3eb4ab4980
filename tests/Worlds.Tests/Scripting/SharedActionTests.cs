/*
 * Runs copies of one scene on several simulated devices of a shared TestWorld and checks that
 * synchronized variables, actions and rides agree between them. The constructor sets up an owner,
 * a visitor and a viewer, each as a MemberScene with its own context, bindings and copy of the
 * Hall template. A test acts on one copy through Run, Write or Active, and lets the world's time
 * advance so that messages can arrive. It then compares the copies.
 */
namespace Tesmira.Worlds;

public sealed class SharedActionTests : IDisposable
{
    /// <summary>
    /// One visitor place makes the join order matter: ann takes it, and ben, who comes next, is
    /// left as a viewer.
    /// </summary>
    private readonly TestWorld _world = new(maxVisitors: 1);
    private readonly TestWorld.Device _ann;
    private readonly MemberScene _owner;
    private readonly MemberScene _visitor;
    private readonly MemberScene _viewer;

    public SharedActionTests()
    {
        _owner = new(_world.Owner);
        _ann = _world.Join("ann");
        _visitor = new(_ann);
        _viewer = new(_world.Join("ben"));
        _world.App.Seconds(0.5f);
    }

    /// <summary>
    /// The expected arrays depend on this order, and drawing an index below 2 picks the owner or
    /// the visitor, not the viewer.
    /// </summary>
    private MemberScene[] Scenes => [_owner, _visitor, _viewer];

    public void Dispose() => _world.Dispose();

    [Fact]
    public void A_state_that_a_visitor_chooses_holds_for_all()
    {
        Assert.All(Scenes, static hall => Assert.False(hall["Lamp"].Active));
        _visitor.Run("Dial");
        _world.App.Seconds(0.5f);
        Assert.All(Scenes, static hall => Assert.True(hall["Lamp"].Active));
    }

    [Fact]
    public void A_viewer_sees_the_owners_fades_and_a_visitor_their_own()
    {
        _owner.Run("Close");
        _world.App.Seconds(0.5f);
        // Halfway values show that the cover fades rather than switching at once.
        Assert.InRange(_owner.Cover, 0.1f, 0.9f);
        _world.App.Seconds(1);
        // The viewer's cover follows the owner's, while the visitor's stays open until they run
        // the action themselves.
        Assert.Equal([1, 0, 1], Scenes.Select(static hall => hall.Cover));

        _visitor.Run("Close");
        _owner.Run("Open");
        _world.App.Seconds(1.5f);
        Assert.Equal([0, 1, 0], Scenes.Select(static hall => hall.Cover));
    }

    [Fact]
    public void A_late_joiner_keeps_a_variables_first_value_until_its_new_owner_sends()
    {
        _owner["Score"].Require<WorldVariableSync>().ChangeComponentOwner(_visitor.Me!.MemberId);
        var late = _world.Join("eve");
        // Waiting beyond the resend interval before the scene is built means that the change of
        // owner precedes the scene's own components.
        _world.App.Seconds(WorldPersistentMessageManager.PhaseResendIntervalSeconds + 1);
        var hall = new MemberScene(late);
        Assert.Equal(_visitor.Me.MemberId, hall["Score"].Require<WorldVariableSync>().ComponentOwnerMemberId);
        Assert.Equal(5, hall["Score"].Require<WorldIntVariable>().Value);
    }

    [Theory]
    [InlineData("Score")]
    [InlineData("Kept")]
    public void A_variable_converges_after_conflicting_or_lost_changes(string name)
    {
        // A fixed seed repeats the same sequence of failures and edits in every run.
        var chance = new Random(7);
        for (var round = 0; round < 20; round++)
        {
            // ToList draws the random choice once, so the lines that get closed are the same ones
            // that are connected again.
            var broken = new[] { _ann.Connection, _world.Owner.Connection }.Where(_ => chance.Next(2) == 0).ToList();
            broken.ForEach(static line => line.Close());
            for (var edit = 0; edit < 2; edit++)
            {
                Scenes[chance.Next(2)].Write(name, chance.Next(100));
                _world.App.Seconds(chance.NextSingle());
            }
            broken.ForEach(static line => line.Connect());
            _world.App.Seconds(WorldPersistentMessageManager.PhaseResendIntervalSeconds + 2);
            // Any of the conflicting edits may win; what counts is that all three copies hold the
            // same value.
            Assert.Single(Scenes.Select(hall => hall.Read(name)).Distinct());

            // Random edits stay below 100 and the round number differs each time, so this value
            // cannot be left over from earlier.
            _visitor.Write(name, 1000 + round);
            _world.App.Seconds(1.5f);
            Assert.All(Scenes, hall => Assert.Equal(1000 + round, hall.Read(name)));
        }
    }

    [Fact]
    public void Variables_of_a_visitor_who_has_left_pass_to_the_owner()
    {
        _owner["Score"].Require<WorldVariableSync>().ChangeComponentOwner(_visitor.Me!.MemberId);
        _world.App.Seconds(1);
        // The visitor owns Score at this point, so the 9 has to outlive its owner's departure to
        // reach the late joiner.
        _visitor.Write("Score", 9);
        _world.App.Seconds(1);
        _ann.Leave();
        _world.App.Seconds(25);
        var late = new MemberScene(_world.Join("eve"));
        _world.App.Seconds(WorldPersistentMessageManager.PhaseResendIntervalSeconds + 1);
        Assert.Equal(9, late.Read("Score"));
    }

    [Theory]
    [InlineData("Cloud")]
    [InlineData("Carousel")]
    [InlineData("Balloon")]
    public void A_ride_moves_smoothly_while_its_owner_is_in_another_area(string ride)
    {
        _world.App.Seconds(5);
        var ahead = AheadOf(ride);
        _owner["Fair"].Active = false;
        // Thirty seconds is more than one full round, so the wrap at its end is covered as well.
        Follow(ride, ahead, 30, _visitor);
        _owner["Fair"].Active = true;
        _world.App.Frames(3);
        // The owner's copy has to rejoin at the phase measured before it was switched off, without
        // disturbing the visitor's.
        Follow(ride, ahead, 8, _visitor, _owner);
    }

    [Fact]
    public void A_ride_does_not_jump_when_its_owner_enters_its_area()
    {
        _visitor["Terrace"].Active = true;
        _world.App.Seconds(1);
        var ahead = AheadOf("LateCloud");
        Follow("LateCloud", ahead, 7, _visitor);
        _owner["Terrace"].Active = true;
        _world.App.Frames(3);
        Follow("LateCloud", ahead, 8, _visitor, _owner);
    }

    [Fact]
    public void The_theme_says_which_prop_is_handed_out()
    {
        var requests = new List<string>();
        var masters = new WorldPropMasterSet();
        // The master keeps its default id, which the request prints as 0; id 7 is never
        // registered.
        masters.WorldPropMasters.Add(new());
        _visitor.Props.Register(masters, default);
        _visitor.Props.OnRequestEquipProp.Subscribe(request => requests.Add($"{request.Member.PumloId} takes {request.WorldPropMaster.Id}"));
        _visitor.Props.OnRequestRemoveEquipProp.Subscribe(member => requests.Add($"{member.PumloId} drops"));

        _visitor.Run("Take");
        foreach (var ids in new int[][] { [0], [7, 0] })
        {
            var theme = new WorldTheme();
            theme.WorldPropIds.AddRange(ids);
            _visitor.Themes.ChangeTheme(theme);
            _visitor.Run("Take");
        }
        _visitor.Run("Drop");

        // Three attempts to take a prop, one before any theme is set, lead to a single request.
        Assert.Equal(["ann takes 0", "ann drops"], requests);
    }

    [Fact]
    public void An_animator_gets_its_numbers()
    {
        _owner.Run("Gauge");
        var animator = _owner["Gauge"].Require<Animator>();
        Assert.Equal((1.5f, 3), (animator.GetFloat("Height"), animator.GetInt("Face")));
    }

    /// <summary>
    /// Rides advance 1 m per second along x, so position minus time stays constant apart from whole
    /// rounds.
    /// </summary>
    private float AheadOf(string ride) => _visitor[ride].Children[0].Position.X - (float)App.Time.Now;

    /// <summary>A round of 20 m takes 20 s.</summary>
    private void Follow(string ride, float ahead, int seconds, params MemberScene[] scenes)
    {
        for (var second = 0; second < seconds; second++)
        {
            _world.App.Seconds(1);
            // IEEERemainder folds the deviation into -10 to 10, so a ride that has just wrapped
            // counts as 0.1 m off rather than 19.9 m.
            Assert.All(
                scenes,
                hall => Assert.Equal(0, MathF.IEEERemainder(hall[ride].Children[0].Position.X - (float)App.Time.Now - ahead, 20), 0.4f)
            );
        }
    }

    /// <summary>One device's copy of the scene, with the player of its user.</summary>
    private sealed class MemberScene
    {
        private readonly WorldActionContext _context;
        private readonly SceneObject _root;

        public MemberScene(TestWorld.Device device)
        {
            var joined = new Subject<WorldPlayer>();
            _context = new(joined, Observable.Never<WorldPlayer>());
            var container = new Container();
            container.Bind<WorldActionContext>().ToInstance(_context);
            container.Bind<WorldMatchManager>().ToInstance(device.Match);
            container
                .Bind<WorldSyncMonoBehaviourManager>()
                .ToInstance(new WorldSyncMonoBehaviourManager(device.PersistentMessages, device.Messages, device.Components, device.Match));
            container.Bind<WorldThemeManager>().ToInstance(Themes);
            container.Bind<WorldPropManager>().ToInstance(Props);
            // The bindings above must be complete before this, since the scene's components get
            // them on instantiation. Themes and Props are ready because property initializers run
            // ahead of the constructor body.
            _root = container.Instantiate(App.Assets.Load<ObjectTemplate>("Hall")!);
            Me = device.Match.Me;
            // Without a member there is no player to announce, but the copy of the scene still
            // works.
            if (Me is null)
                return;
            var player = new SceneObject("Player").Add<WorldPlayer>();
            player.SetupWorldPlayer(Me, isMyAvatar: true);
            // Published last, so that the scene is already listening and the player already has
            // its member.
            joined.OnNext(player);
        }

        public WorldMatchMember? Me { get; }
        public WorldThemeManager Themes { get; } = new();
        public WorldPropManager Props { get; } = new();
        public float Cover => this["Curtain"].Require<Image>().Color.A;

        public SceneObject this[string name] => _root.Find(name)!;

        public int Read(string name) => this[name].Require<WorldIntVariable>().Value;

        public void Write(string name, int value)
        {
            using var scope = _context.CreateScope();
            this[name].Require<WorldIntVariable>().SetValue(scope.Context, value);
        }

        public void Run(string name)
        {
            using var scope = _context.CreateScope();
            var action = this[name].Require<WorldAction>();
            var arguments = new WorldActionArguments(_context, scope.Context);
            // An action that refuses to run is skipped silently, so a test notices it through the
            // missing effect.
            if (action.CanInvokeAction(arguments))
                action.InvokeAction(arguments);
        }
    }
}
