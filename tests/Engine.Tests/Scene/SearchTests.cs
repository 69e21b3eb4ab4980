/// <summary>
/// Checks searches over the whole scene and from a single object. The first test makes thousands of
/// random changes through Change and compares the results with a plain walk of the tree, order
/// included. The others pin down how inactive objects are treated and that a steady frame with its
/// searches allocates no memory.
/// </summary>
public class SearchTests
{
    [Fact]
    public void The_index_agrees_with_the_tree_after_any_change()
    {
        using var app = TestApp.Start();
        // A fixed seed repeats the same changes on each run, so a failure can be reproduced.
        var random = new SeededRandom(7);
        var objects = new List<SceneObject>();
        // Asked once on the empty scene, so that whatever is kept for this query has to follow all
        // later changes.
        _ = App.Scene.Running<Recorder>();
        for (var turn = 0; turn < 3000; turn++)
        {
            var some = objects.Count > 0 ? objects[random.Range(0, objects.Count)] : null;
            var other = objects.Count > 0 ? objects[random.Range(0, objects.Count)] : null;
            // An empty list gives null, so the first object becomes a root; later one turn in four
            // adds a child to a random object.
            if (some == null || random.Range(0, 4) == 0)
                objects.Add(new SceneObject($"n{random.Range(0, 5)}", some));
            else
                Change(random.Range(0, 8), some, other!, random);
            // Destroying one object takes those below it along, so all that now equal null must
            // go, not just the chosen one.
            objects.RemoveAll(gone => gone == null);
            if (turn % 50 == 0)
                Compare();
        }
        Compare();
        // Guards against a run in which destruction wins and almost nothing is left to compare.
        Assert.True(objects.Count > 20);

        void Compare()
        {
            SceneObject[] tree = [.. App.Scene.Roots.SelectMany(root => root.SelfAndBelow())];
            Assert.Equal(objects.Count, tree.Length);
            Recorder[] recorders = [.. tree.SelectMany(part => part.GetAll<Recorder>())];
            Assert.Equal(recorders, App.Scene.GetAll<Recorder>(inactiveToo: true));
            Assert.Equal(recorders.Where(recorder => recorder.Running), App.Scene.Running<Recorder>());
            // A disabled recorder on an active object counts here but not as running.
            Assert.Equal(recorders.Where(recorder => recorder.Owner.ActiveInScene), App.Scene.GetAll<Recorder>());
            // Several objects share the five names; the first active one in tree order must be
            // found.
            for (var name = 0; name < 5; name++)
                Assert.Equal(tree.FirstOrDefault(part => part.ActiveInScene && part.Name == $"n{name}"), App.Scene.Find($"n{name}"));
        }
    }

    [Fact]
    public void Searches_from_an_object_include_itself_and_its_children_and_parents()
    {
        using var app = TestApp.Start();
        var root = new SceneObject("root");
        var hidden = new SceneObject("part", root) { Active = false };
        var deep = new SceneObject("part", hidden);
        var shown = new SceneObject("shown", root);
        var own = root.Add<Recorder>();
        var inner = deep.Add<Recorder>();
        var last = shown.Add<Recorder>();

        Assert.Equal([hidden, deep], root.FindAll("part"));
        // Unlike FindAll, this leaves out what lies under an inactive object unless asked for it.
        Assert.Equal([own, last], root.GetAllBelow<Recorder>());
        Assert.Equal([own, inner, last], root.GetAllBelow<Recorder>(inactiveToo: true));
        Assert.Equal(inner, deep.GetBelow<Recorder>());
        Assert.Equal(own, hidden.GetAbove<Recorder>());
        Assert.Equal([deep], deep.SelfAndBelow());
        Assert.Contains("'part' carries no Recorder", Assert.Throws<InvalidOperationException>(hidden.Require<Recorder>).Message);
    }

    [Fact]
    public void A_steady_frame_allocates_nothing()
    {
        using var app = TestApp.Start();
        for (var i = 0; i < 200; i++)
            new SceneObject($"moving {i}").Add<Mover>();
        var switched = new SceneObject("switched");
        switched.Add<Mover>();

        // Round runs whole frames, switches an object on and off and walks the results, so neither
        // updating the lists nor enumerating them may allocate.
        Assert.Equal(0, Allocations.Of(Round));

        void Round()
        {
            for (var i = 0; i < 50; i++)
            {
                app.Frames();
                switched.Active = !switched.Active;
                foreach (var mover in App.Scene.GetAll<Mover>())
                foreach (var _ in mover.Owner.SelfAndBelow()) { }
            }
        }
    }

    private static void Change(int kind, SceneObject some, SceneObject other, SeededRandom random)
    {
        switch (kind)
        {
            // Hanging an object below its own descendant would close a loop. If the guard fails,
            // no other case fits and the turn changes nothing.
            case 0 when !other.IsBelow(some):
                some.SetParent(other, Keep.Local);
                break;
            case 1:
                some.SetParent(null, Keep.World);
                break;
            case 2:
                some.SiblingIndex = random.Range(0, 5);
                break;
            case 3:
                some.Active = !some.Active;
                break;
            case 4 or 5:
                some.Add<Recorder>().Enabled = random.Range(0, 3) > 0;
                break;
            case 6:
                some.Name = $"n{random.Range(0, 5)}";
                break;
            // One time in six the object goes with all below it; otherwise the next case removes
            // just its recorder, if it has one.
            case 7 when random.Range(0, 6) == 0:
                some.DestroyNow();
                break;
            case 7 when some.Get<Recorder>() is { } recorder:
                recorder.DestroyNow();
                break;
        }
    }

    private sealed class Mover : Component
    {
        protected override void OnUpdate() => Owner.LocalPosition += System.Numerics.Vector3.UnitX;
    }
}
