/// <summary>
/// Checks the order of the lifecycle calls, from creation through the frame stages to destruction,
/// also when handlers switch, destroy or throw in the middle of them. Recorder components write
/// their steps to the shared _log, and the tests compare it with the expected order. Record
/// attaches a recorder so that even its first step lands there, and TakeLog empties the list
/// between two phases of a test. xUnit makes a new instance for each test, so each starts with an
/// empty log.
/// </summary>
public class LifecycleTests
{
    private readonly List<string> _log = [];

    [Fact]
    public void Components_are_created_when_their_tree_is_activated_and_destroyed_at_the_destroy_stage()
    {
        using var app = TestApp.Start();
        var parent = new SceneObject("parent") { Active = false };
        var recorder = Record(parent);
        Record(new SceneObject("child", parent));
        Assert.Empty(_log);

        // The whole tree is created before the first component is enabled, parents ahead of
        // children.
        parent.Active = true;
        Assert.Equal(["parent create", "child create", "parent enable", "child enable"], TakeLog());
        app.Frames();
        Assert.Equal(["parent start", "child start", "parent update", "child update", "parent late", "child late"], TakeLog());

        // Taken while the component is alive, since the handler below runs during its destruction.
        var lifetime = recorder.Lifetime;
        parent.Destroyed.Subscribe(_ => _log.Add($"gone, cancelled {lifetime.IsCancellationRequested}"));
        parent.Destroy();
        // Destroy only marks the object. It stays alive and findable, and gets its updates in the
        // next frame until the destroy stage.
        Assert.True(parent.Alive && App.Scene.Find("child") != null);
        app.Frames();
        Assert.Equal(["parent update", "child update", "parent late", "child late"], TakeLog()[..4]);
        // A destroyed object compares equal to null although the variable still refers to it.
        Assert.True(parent == null && recorder == null && App.Scene.Find("child") == null);
        Assert.Empty(App.Scene.Roots);
    }

    [Fact]
    public void Destroying_disables_all_components_first_and_notifies_last()
    {
        using var app = TestApp.Start();
        var parent = new SceneObject("parent");
        var recorder = Record(parent);
        var hidden = new SceneObject("hidden", parent);
        Record(hidden);
        // Created and enabled before, this one has already had its disable, so only its destroy is
        // left. The recorder added below it is never created and therefore logs nothing.
        hidden.Active = false;
        Record(new SceneObject("never active", hidden));
        parent.Destroyed.Subscribe(_ => _log.Add($"parent gone {recorder.Lifetime.IsCancellationRequested}"));
        TakeLog();

        parent.DestroyNow();

        Assert.Equal(["parent disable", "parent destroy", "hidden destroy", "parent gone True"], TakeLog());
        Assert.Throws<InvalidOperationException>(() => parent.Add<Recorder>());
    }

    [Fact]
    public void An_object_cannot_leave_its_tree_while_it_is_being_destroyed()
    {
        using var app = TestApp.Start();
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);
        Record(parent).OnNext = step =>
        {
            if (step == "destroy")
                child.SetParent(null, Keep.Local);
        };

        parent.DestroyNow();

        Assert.True(child == null);
        Assert.Empty(App.Scene.Roots);
    }

    [Fact]
    public void Lifecycle_calls_stay_paired_when_objects_are_switched_or_destroyed_inside_them()
    {
        using var app = TestApp.Start();
        var parent = new SceneObject("parent") { Active = false };
        var first = Record(parent);
        var second = Record(new SceneObject("second", parent));
        var third = Record(new SceneObject("third", parent));
        // The parent's create switches off the second before its enable and the third before its
        // create. Its enable switches the second on again, which must give one enable and not two.
        // Destroy in start is deferred, so the second still gets its own start.
        first.OnNext = step =>
        {
            if (step == "create")
            {
                second.Enabled = false;
                third.Owner.Active = false;
            }
            if (step == "enable")
                second.Enabled = true;
            if (step == "start")
                second.Destroy();
        };

        parent.Active = true;
        app.Frames(2);

        Assert.Equal(["parent create", "second create", "parent enable", "second enable", "parent start", "second start"], _log.Take(6));
        // The prefix matches both disable and destroy, so this also proves that each came just
        // once.
        Assert.Equal(["second disable", "second destroy"], _log.Where(step => step.StartsWith("second d", StringComparison.Ordinal)));
        Assert.DoesNotContain(_log, step => step.StartsWith("third", StringComparison.Ordinal));
    }

    [Fact]
    public void An_error_in_a_lifecycle_method_is_logged_and_stops_neither_the_frame_nor_the_component()
    {
        using var app = TestApp.Start();
        Record(new SceneObject("bad")).OnNext = step =>
        {
            if (step == "update")
                throw new InvalidOperationException($"fault in {step}");
        };
        Record(new SceneObject("good"));

        app.Frames(2);

        app.ExpectError("fault in update");
        // The late step still runs in the frame whose update threw, and again in the next.
        Assert.Equal(2, _log.Count(step => step == "bad late"));
        Assert.Equal(2, _log.Count(step => step == "good update"));
    }

    [Fact]
    public void Late_updates_and_streams_share_one_order_and_streams_pause_with_their_object()
    {
        using var app = TestApp.Start();
        var followed = new SceneObject("followed");
        Record(new SceneObject("follower"));
        // Subscribed in the opposite order, so only the numbers can put body first. The
        // component's own late update falls between 10 and 40.
        followed.Each(Stage.Late, 40).Subscribe(_ => _log.Add("camera"));
        followed.Each(Stage.Late, 10).Subscribe(_ => _log.Add("body"));
        followed.Each(Stage.LastFixed).Subscribe(_ => _log.Add("last fixed"));

        app.Frames();
        Assert.Equal(
            ["last fixed", "body", "follower late", "camera"],
            _log.Where(step => step is not ("follower create" or "follower enable" or "follower start" or "follower update"))
        );

        TakeLog();
        followed.Active = false;
        app.Frames();
        Assert.Equal(["follower update", "follower late"], TakeLog());
    }

    [Fact]
    public void A_delayed_destruction_waits_and_its_handlers_can_destroy_other_objects()
    {
        using var app = TestApp.Start();
        var window = new SceneObject("window");
        var cover = new SceneObject("cover");
        window.Destroyed.Subscribe(_ => cover.Destroy());

        // Due at 0.3 seconds: still alive after 0.2, gone by 0.4 together with the cover its
        // handler destroys.
        window.Destroy(0.3f);
        app.Seconds(0.2f);
        Assert.True(window.Alive);
        app.Seconds(0.2f);
        Assert.True(window == null && cover == null);
    }

    private Recorder Record(SceneObject owner)
    {
        var active = owner.Active;
        // An active owner would run create and enable inside Add, before Log is set, and those
        // steps would go to the recorder's own list. Restoring the flag afterwards sets them off.
        owner.Active = false;
        var recorder = owner.Add<Recorder>();
        recorder.Log = _log;
        owner.Active = active;
        return recorder;
    }

    private string[] TakeLog()
    {
        string[] steps = [.. _log];
        _log.Clear();
        return steps;
    }
}
