/// <summary>
/// Checks the dependency container: how bindings resolve, how child containers relate to their
/// parents, what errors say and how long services live. Each test fills a new Container, asks it
/// for objects of the small private classes at the end, and looks at the instances or messages that
/// come back. The constructor parameters and Inject members of these classes decide what the
/// container has to find, so a change to one can alter several tests.
/// </summary>
public class ContainerTests
{
    [Fact]
    public void Private_members_and_constructors_are_injected_and_singletons_may_reference_each_other()
    {
        var container = new Container();
        container.Bind<Left>().Single();
        container.Bind<Right>().Single();
        container.Bind<string>().ToInstance("plain");
        container.Bind<string>().WithId(Side.Left).ToInstance("marked");

        var left = container.Resolve<Left>();

        // This circle can be closed because Left receives Right in a member, after its
        // construction, while Right takes Left in its constructor. Egg and Hen, with constructors
        // on both sides, fail.
        Assert.Same(left, left.Right.Left);
        Assert.Same(left.Right, container.Resolve<Right>());
        // Nothing binds Hen, so the nullable member stays null without an error. The id keeps the
        // two strings apart.
        Assert.Equal(("plain", "marked", null), (left.Plain, left.Marked, left.Optional));
    }

    [Fact]
    public void A_binding_resolves_from_its_own_container_and_a_list_from_the_nearest_one_that_has_entries()
    {
        var game = new Container();
        game.Bind<string>().ToInstance("game");
        game.Bind<Rule>().Transient();
        game.Bind<IRule>().To<Rule>().Transient();
        game.Bind<IRule>().To<OtherRule>().Transient();
        var round = game.CreateChild(child => child.Bind<string>().ToInstance("round"));
        var turn = round.CreateChild(child => child.Bind<IRule>().To<OtherRule>().Transient());

        // The binding of Rule lives in game, so its text comes from there even when round is
        // asked. Construct uses no binding and takes its parameters from round, except where an
        // argument is given.
        Assert.Equal("game", round.Resolve<Rule>().Text);
        Assert.Equal("round", round.Construct<Rule>().Text);
        Assert.Equal("given", round.Construct<Rule>("given").Text);
        Assert.Equal([typeof(Rule), typeof(OtherRule)], round.Resolve<IReadOnlyList<IRule>>().Select(rule => rule.GetType()));
        // The list of turn is not merged with that of game: its one entry hides both. In the line
        // above, round has no entries and gets those of game in binding order.
        Assert.IsType<OtherRule>(Assert.Single(turn.Construct<Rules>().All));
        Assert.NotSame(round.Resolve<Rule>(), round.Resolve<Rule>());
        Assert.Same(turn, turn.Construct<Rules>().Container);
    }

    [Fact]
    public void Bindings_can_be_added_and_removed_at_run_time()
    {
        var container = new Container();
        container.Bind<string>().ToInstance("");
        // The second pass shows that Unbind also frees the type, as Rule would otherwise count as
        // single already.
        for (var i = 0; i < 2; i++)
        {
            container.Bind<IRule>().To<Rule>().Single();
            Assert.IsType<Rule>(container.Resolve<IRule>());
            container.Unbind<IRule>();
            Assert.False(container.TryResolve<IRule>(out _));
        }
    }

    [Fact]
    public void Errors_name_the_binding_and_the_chain_of_requests()
    {
        var missing = Fails(container => container.Bind<Rule>().Transient(), container => container.Resolve<Rule>());
        Assert.Contains("Nothing is bound for String", missing);
        // The message names the parameter and the source file of the Bind call, so renaming this
        // file breaks the check.
        Assert.Contains("for ContainerTests.Rule (text), bound in ContainerTests.cs:", missing);

        var circle = Fails(
            container =>
            {
                container.Bind<Egg>().Single();
                container.Bind<Hen>().Single();
            },
            container => container.Resolve<Egg>()
        );
        Assert.Contains("ContainerTests.Egg needs itself", circle);
        // The dot matches no line break, so the line for Hen must come right before that for Egg:
        // the chain lists the innermost request first.
        Assert.Matches("for ContainerTests.Hen .*\n.*for ContainerTests.Egg ", circle);

        Assert.Contains("neither Single nor Transient", Fails(container => container.Bind<Hen>(), container => container.Resolve<Hen>()));
        // The request does nothing here, so the error has to come from the binding itself.
        Assert.Contains("is no ContainerTests.IRule", Fails(container => container.Bind<IRule>().To<Hen>(), _ => { }));
        Assert.Contains("ask for a list", Fails(BindTwo, container => container.Resolve<IRule>()));
        Assert.Contains(
            "is single already, bound in ContainerTests.cs:",
            Fails(
                container =>
                {
                    container.Bind<IRule>().To<OtherRule>().Single();
                    container.Bind<OtherRule>().Single();
                },
                container => container.Resolve<IRule>()
            )
        );
        Assert.Contains(
            "no use for the given Int32",
            Fails(container => container.Bind<OtherRule>().WithArguments(3).Single(), container => container.Resolve<OtherRule>())
        );

        static void BindTwo(Container container)
        {
            container.Bind<IRule>().To<OtherRule>().Transient();
            container.Bind<IRule>().To<OtherRule>().Transient();
        }
    }

    [Fact]
    public void Eager_services_start_in_order_and_are_disposed_once_in_reverse_order()
    {
        var events = new List<string>();
        var above = new Container();
        above.Bind<List<string>>().ToInstance(events);
        above.Bind<EndsLoudly>().Single().Eager().InEveryChild();
        var container = above.CreateChild(child =>
        {
            child.Bind<Loud, IDisposable>().WithArguments("first").Single().Eager();
            child.Bind<ILoud, IDisposable>().To<OtherLoud>().WithArguments("second").Single().Eager();
            // Eager services are made only after this callback has returned.
            Assert.DoesNotContain("first made", events);
        });
        // The one EndsLoudly binding has made two instances, both before the services of the
        // child, which follow in binding order.
        Assert.Equal(["ends loudly", "ends loudly", "first made", "second made"], events);

        events.Clear();
        container.DisposeServices();
        // The services have ended already; disposing the parent must not end them again, so each
        // entry appears once.
        above.Dispose();

        Assert.Equal(["second ended", "first ended"], events);
        Assert.Throws<ObjectDisposedException>(() => container.Resolve<Loud>());
    }

    [Fact]
    public void Factories_make_new_products_and_a_binding_can_have_a_private_container()
    {
        var container = new Container();
        container.BindFactory<Rule.Factory>();
        // The child holds everything Left needs and stays private: Left can be resolved from
        // outside, but the request for Right fails.
        container
            .Bind<Left>()
            .FromChild(child =>
            {
                child.Bind<Left>().Single();
                child.Bind<Right>().Single();
                child.Bind<string>().ToInstance("");
                child.Bind<string>().WithId(Side.Left).ToInstance("");
            })
            .Single();

        var factory = container.Resolve<Rule.Factory>();
        Assert.Same(factory, container.Resolve<Rule.Factory>());
        Assert.Equal(("a", "b"), (factory.Create("a").Text, factory.Create("b").Text));
        Assert.Same(container.Resolve<Left>(), container.Resolve<Left>());
        Assert.False(container.TryResolve<Right>(out _));
    }

    /// <summary>
    /// Runs both steps inside the check, since some errors come from binding and others from the
    /// request. Throws accepts just InvalidOperationException, not types derived from it.
    /// </summary>
    private static string Fails(Action<Container> bind, Action<Container> request)
    {
        var container = new Container();
        return Assert
            .Throws<InvalidOperationException>(() =>
            {
                bind(container);
                request(container);
            })
            .Message;
    }

    private enum Side
    {
        Left,
    }

    /// <summary>
    /// Inject members of a base class must be filled too, whether a private readonly field, a
    /// property without a setter or one with a private setter. Left adds nothing of its own.
    /// </summary>
    private class WithRight
    {
        [Inject]
        private readonly Right _right;

        [Inject]
        public string Plain { get; } = "";

        [Inject(Id = Side.Left)]
        public string Marked { get; private set; } = "";

        [Inject]
        public Hen? Optional { get; private set; }

        public Right Right => _right;
    }

    private sealed class Left : WithRight;

    private sealed class Right(Left left)
    {
        public Left Left => left;
    }

    private interface IRule;

    private sealed class Rule(string text) : IRule
    {
        public string Text => text;

        public sealed class Factory : Factory<string, Rule>;
    }

    private sealed class OtherRule : IRule;

    private sealed class Rules(IReadOnlyList<IRule> all, Container container)
    {
        public IReadOnlyList<IRule> All => all;
        public Container Container => container;
    }

    private sealed class Hen(Egg egg)
    {
        public Egg Egg => egg;
    }

    private sealed class Egg(Hen hen)
    {
        public Hen Hen => hen;
    }

    /// <summary>
    /// Logs from its constructor, despite its name, and has no Dispose, so it adds nothing when
    /// containers end.
    /// </summary>
    private sealed class EndsLoudly
    {
        public EndsLoudly(List<string> events) => events.Add("ends loudly");
    }

    private interface ILoud;

    private class Loud : IDisposable
    {
        private readonly List<string> _log;
        private readonly string _name;

        public Loud(List<string> events, string name)
        {
            _log = events;
            _name = name;
            events.Add($"{name} made");
        }

        public void Dispose() => _log.Add($"{_name} ended");
    }

    private sealed class OtherLoud(List<string> events, string name) : Loud(events, name), ILoud;
}
