namespace Tesmira.Worlds;

public class ActionTests
{
    /// <summary>
    /// The expected values build on these start values: N and Number read 0, Flag is false, and
    /// Ball weighs 2 and sits 1 along x through its parent. Collect appends $a and then $b, and a
    /// parameter that was not set adds nothing.
    /// </summary>
    private const string Scene = """
        <Object name='N'><WorldIntVariable /></Object>
        <Object name='Flag'><WorldBoolVariable /></Object>
        <Object name='Number'><WorldFloatVariable /></Object>
        <Object name='Words'><WorldStringVariable /></Object>
        <Object name='Numbers'><WorldListIntVariable value='5 7' /></Object>
        <Object name='Things'><WorldListObjectVariable /></Object>
        <Object name='Me'><WorldGetMyPlayerExpression /></Object>
        <Object name='Arm' at='1 0 0'><Object name='Ball'><RigidBody mass='2' /><SphereCollider /></Object></Object>
        <Object name='Position'><WorldTransformGetPositionExpression targetTransform='Ball' useGlobalPosition='true' /></Object>
        <Object name='Forward'><WorldTransformGetForwardExpression targetTransform='Ball' /></Object>
        <Object name='Velocity'><WorldRigidbodyGetVelocityExpression targetRigidbody='Ball' /></Object>
        <Object name='Count'><WorldIncrementAction value='@N' /></Object>
        <Object name='Collect'><WorldListAnyAddAction list='@Things' item='$a' /><WorldListAnyAddAction list='@Things' item='$b' /></Object>
        """;

    /// <summary>
    /// Components on one object run in order unless nextAction names another target, which replaces
    /// the rest: increment, then Count, gives 2 because the decrement is skipped. A nextAction that
    /// leads back to the same action is not followed, so N is 1. WorldIfAction runs its branch and
    /// then continues, but a false condition without a falseAction ends the chain. Integers wrap:
    /// -2147483648 minus 1 becomes 2147483647. A value of the wrong type is not converted, so an
    /// int target stays at 0 when given a float.
    /// </summary>
    [Theory]
    [InlineData("<WorldAssignIntAction left='@N' right='3' /><WorldIncrementAction value='@N' />", "N", "4")]
    [InlineData(
        "<WorldAssignIntAction left='@N' right='-2147483648' /><WorldDecrementAction value='@N' /><WorldDecrementAction />",
        "N",
        "2147483647"
    )]
    [InlineData("<WorldAssignBoolAction left='@Flag' right='true' />", "Flag", "True")]
    [InlineData("<WorldAssignFloatAction left='$x' right='1.5' /><WorldAssignAnyAction left='@Number' right='$x' />", "Number", "1.5")]
    [InlineData(
        "<WorldAssignFloatAction left='$x' right='1.5' /><WorldAssignIntAction left='$x' right='2' /><WorldAssignIntAction left='@N' right='$x' />",
        "N",
        "0"
    )]
    [InlineData("<WorldAssignFloatAction left='@Number' right='2' /><WorldAssignAnyAction left='@N' right='@Number' />", "N", "0")]
    [InlineData("<WorldAssignStringAction left='@Words' right='good day' />", "Words", "good day")]
    [InlineData(
        "<WorldAssignVector3Action left='$to' right='1 2 3' /><WorldTransformSetPositionAction targetTransform='Ball' position='$to' />",
        "Position",
        "2 2 3"
    )]
    [InlineData(
        "<WorldAssignTransformAction left='$it' right='Ball' /><WorldTransformSetPositionAction targetTransform='$it' position='1 2 3' useGlobalPosition='true' />",
        "Position",
        "1 2 3"
    )]
    [InlineData(
        "<WorldAssignQuaternionAction left='$to' right='0 90 0' /><WorldTransformSetRotationAction targetTransform='Ball' rotation='$to' />",
        "Forward",
        "1 0 0"
    )]
    [InlineData("<WorldTransformSetRotationAction targetTransform='Ball' rotation='$missing' useGlobalRotation='true' />", "Forward", "0 0 1")]
    [InlineData(
        "<WorldAssignRigidbodyAction left='$it' right='Ball' /><WorldRigidbodyAddForceAction targetRigidbody='$it' force='0 4 0' forceMode='Impulse' />",
        "Velocity",
        "0 2 0"
    )]
    [InlineData("<WorldRigidbodyAddForceAction targetRigidbody='Ball' force='0 4 0' forceMode='VelocityChange' />", "Velocity", "0 4 0")]
    [InlineData("<WorldIfAction condition='true' trueAction='Count' /><WorldIncrementAction value='@N' />", "N", "2")]
    [InlineData("<WorldIfAction condition='false' trueAction='Count' /><WorldIncrementAction value='@N' />", "N", "0")]
    [InlineData("<WorldIncrementAction value='@N' nextAction='It' />", "N", "1")]
    [InlineData("<WorldIncrementAction value='@N' nextAction='Count' /><WorldDecrementAction value='@N' />", "N", "2")]
    [InlineData(
        "<WorldListIntAddAction list='@Numbers' item='9' /><WorldListIntRemoveAction list='@Numbers' item='5' /><WorldListIntRemoveAction list='@Numbers' item='1' />",
        "Numbers",
        "7 9"
    )]
    [InlineData("<WorldListAnyAddAction list='@Numbers' item='@N' /><WorldListAnyAddAction list='@Numbers' item='@Number' />", "Numbers", "5 7 0")]
    [InlineData(
        "<WorldListAnyAddAction list='@Things' item='@N' /><WorldListAnyAddAction list='@Things' item='@Flag' /><WorldListAnyRemoveAction list='@Things' item='@N' />",
        "Things",
        "False"
    )]
    [InlineData(
        "<WorldListAnyGetAndAssignAction listValue='@Numbers' index='1' outItem='@N' /><WorldListAnyGetAndAssignAction listValue='@Numbers' index='2' outItem='@N' />",
        "N",
        "7"
    )]
    [InlineData("<WorldListIntForEachAction list='@Numbers' action='Collect' outIndex='$a' outItem='$b' />", "Things", "0 5 1 7")]
    [InlineData("<WorldForEachCurrentPlayersAction action='Collect' outIndex='$a' outPlayer='$b' />", "Things", "0 Player1 1 Player2")]
    public void A_chain_leaves_the_expected_value_in_a_variable(string actions, string variable, string expected)
    {
        using var script = Start(actions);
        // The player loop expects both members in this order, as 0 Player1 1 Player2.
        script.Join(1, WorldMatchMemberRole.Owner);
        script.Join(2, WorldMatchMemberRole.Visitor, isMine: true);

        script.Run("It");

        // Position, Forward and Velocity are expressions, so they show the scene after the run.
        // Local 1 2 3 under Arm reads 2 2 3, an impulse of 4 on mass 2 gives speed 2, and a 90
        // degree yaw turns forward from z to x. Removing an absent item or reading index 2 of a
        // two-item list changes nothing.
        Assert.Equal(expected, script.Read(variable));
    }

    /// <summary>
    /// The three values are N, Number and an unset parameter, which prints as nothing. Doubled
    /// braces are literal and {0,3} pads to width 3, giving {  0}. Index 3 is beyond the values, so
    /// the raw format is shown instead of an exception.
    /// </summary>
    [Theory]
    [InlineData("{0} of {1:0.0}", "0 of 0.0")]
    [InlineData("{{{0,3}}} {2}.", "{  0} .")]
    [InlineData("{3}", "{3}")]
    public void A_text_shows_values_or_else_its_format(string format, string expected)
    {
        using var script = Start($"<PlainText /><WorldSetTextAction text='.' format='{format}' values='@N @Number $missing' />");

        script.Run("It");

        Assert.Equal(expected, script["It"].Require<PlainText>().Text);
    }

    [Fact]
    public void Actions_change_the_scene()
    {
        using var script = Start(
            """
            <Image />
            <WorldImageSetFillAmountAction targetImage='.' fillAmount='0.25' />
            <WorldSetActiveAction targets='Count Collect' toActive='false' />
            <WorldSetEnableAction target='Ball' toEnable='false' />
            <WorldSetEnableColliderAction target='Ball' toEnable='false' />
            <WorldAssignPlayerAction left='$who' right='@Me' />
            <WorldPlayerSetPositionAction targetPlayer='$who' position='1 2 3' />
            """
        );
        var me = script.Join(1, WorldMatchMemberRole.Owner, isMine: true);

        script.Run("It");

        Assert.Equal(0.25f, script["It"].Require<Image>().FillAmount);
        // Ball needs both actions: the check covers its body and its collider, and fails if either
        // is still enabled.
        Assert.False(script["Count"].Active || script["Collect"].Active || script["Ball"].GetAll<Component>().Any(part => part.Enabled));
        Assert.Equal(new(1, 2, 3), me.Owner.Position);
    }

    /// <summary>
    /// Each start raises N, copies it to $a, schedules Collect and then lowers $a. The result 1 2 3
    /// rather than 0 1 2 shows that the delay keeps the parameters as they were when it was
    /// scheduled. Cancelling leaves the last start. With delayVersion, a start survives if N is
    /// still the same when it is due: N ends at 3, so the third one runs, while a further increment
    /// after the delay outdates them all.
    /// </summary>
    [Theory]
    [InlineData("<WorldDelayAction delayedAction='Collect' delaySeconds='0.5' />", "1 2 3")]
    [InlineData("<WorldDelayAction delayedAction='Collect' useFixedUpdate='true' />", "1 2 3")]
    [InlineData("<WorldDelayFrameAction delayedAction='Collect' delayFrame='20' cancelPreviousAction='true' />", "3")]
    [InlineData("<WorldDelayFrameAction delayedAction='Collect' delayVersion='@N' />", "3")]
    [InlineData("<WorldDelayFrameAction delayedAction='Collect' delayVersion='@N' /><WorldIncrementAction value='@N' />", "")]
    public void A_delayed_chain_runs_later_with_the_parameters_of_its_start(string delay, string expected)
    {
        using var script = Start(
            $"<WorldIncrementAction value='@N' /><WorldAssignIntAction left='$a' right='@N' />{delay}<WorldDecrementAction value='$a' />"
        );

        for (var i = 0; i < 3; i++)
            script.Run("It");
        // Nothing may have run yet, or the delay was not honoured.
        Assert.Equal("", script.Read("Things"));
        script.App.Seconds(1);

        Assert.Equal(expected, script.Read("Things"));
    }

    /// <summary>
    /// Four ways to loop: a nextAction back to the start, a branch back to it, an observer
    /// triggered by the change it makes, and a list that grows while it is being iterated.
    /// </summary>
    [Theory]
    [InlineData("<WorldIncrementAction value='@N' /><WorldAssignBoolAction nextAction='It' />")]
    [InlineData("<WorldIncrementAction value='@N' /><WorldIfAction condition='true' trueAction='It' />")]
    [InlineData("<WorldIncrementAction value='@N' /><WorldVariableObserver variable='N' action='.' />")]
    [InlineData(
        "<WorldListIntForEachAction list='@Numbers' action='Grow' /><Object name='Grow'><WorldListIntAddAction list='@Numbers' nextAction='Count' /></Object>"
    )]
    public void A_cycle_ends_at_the_budget_and_the_next_frame_has_a_new_one(string actions)
    {
        using var script = Start(actions);
        script.Run("It");
        var first = int.Parse(script.Read("N"));

        script.App.Frames();
        script.Run("It");

        // A lap takes at least two calls for one increment, hence half the budget as upper limit.
        // The lower limit shows that the loop really ran and was not cut off at its first
        // repetition.
        Assert.InRange(first, 100, WorldActionContext.MaximumCallCount / 2);
        Assert.InRange(int.Parse(script.Read("N")) - first, 100, WorldActionContext.MaximumCallCount / 2);
    }

    [Fact]
    public void An_error_is_logged_with_its_objects_path_and_ends_only_its_own_chain()
    {
        // Setting Flag makes the observer start a second chain in the middle of the first. Its
        // condition keeps Slip from running while Flag is false.
        using var script = new TestScript(
            $"""
            {Scene}
            <Object name='It'><WorldAssignIntAction left='$a' right='4' /><WorldAssignBoolAction left='@Flag' right='true' nextAction='Collect' /></Object>
            <Object name='Observer'><WorldVariableObserver variable='Flag' action='.' /><WorldIfAction condition='@Flag' trueAction='Slip' nextAction='Count' /></Object>
            <Object name='Slip'><SlipAction /></Object>
            """
        );

        script.Run("It");

        script.App.ExpectError("SlipAction on Script(Clone)/Slip: Oops");
        // Things holds 4 because the outer chain went on to Collect; N stays 0 because Count came
        // after the failing Slip.
        Assert.Equal(("4", "0"), (script.Read("Things"), script.Read("N")));
    }

    [Fact]
    public void Repeated_dispatching_allocates_nothing()
    {
        using var script = Start(
            """
            <WorldAssignVector3Action left='$to' right='@Position' />
            <WorldForEachCurrentPlayersAction action='Count' outIndex='$index' outPlayer='$who' />
            <WorldListAnyGetAndAssignAction listValue='@Numbers' index='$index' outItem='$item' />
            <WorldIfAction condition='@Flag' falseAction='Count' />
            <WorldVariableObserver variable='N' action='Move' />
            <Object name='Move'><WorldTransformSetPositionAction targetTransform='Ball' position='@Forward' /></Object>
            """
        );
        script.Join(1, WorldMatchMemberRole.Owner, isMine: true);
        var action = script["It"].Require<WorldAction>();
        var core = new WorldActionDispatcherCore(action, script.Context, WorldActionPlayerRole.All);
        var dispatches = 0;
        // A first dispatch before measuring keeps one-time setup out of the allocation count.
        Dispatch();

        Assert.Equal(0, Allocations.Of(DispatchSome));
        // Every dispatch adds 2 to N: one from the loop over the single player, one from
        // falseAction, as Flag stays false. Counting the dispatches keeps this independent of how
        // often the measurement calls DispatchSome.
        Assert.Equal($"{2 * dispatches}", script.Read("N"));

        void Dispatch()
        {
            dispatches++;
            // The scope ends with the dispatch, so parameters such as $index do not carry over to
            // the next one.
            using var scope = script.Context.CreateScope();
            core.Dispatch(action, scope.Context);
        }

        // Ten rounds of it stay below a frame's budget of calls.
        void DispatchSome()
        {
            for (var i = 0; i < 10; i++)
                Dispatch();
        }
    }

    /// <summary>
    /// The markup may contain child objects too, as Grow and Move do.
    /// </summary>
    private static TestScript Start(string actions) => new($"{Scene}<Object name='It'>{actions}</Object>");

    private sealed class SlipAction : WorldAction
    {
        protected override void OnInvokeAction(WorldActionArguments arguments) => throw new InvalidOperationException("Oops");
    }
}
