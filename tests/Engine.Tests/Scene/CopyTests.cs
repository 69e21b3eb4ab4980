/// <summary>
/// Checks what a copy takes along and what it shares with its source, for an object with components
/// and for a data asset. The private types View and Looks carry the authored members, and View also
/// has plain ones that must start afresh. View counts in OnCreate whether its reference to itself
/// had been redirected by then.
/// </summary>
public class CopyTests
{
    [Fact]
    public void A_copy_of_an_active_object_has_its_own_children_and_starts_its_own_lifecycle()
    {
        using var app = TestApp.Start();
        var outside = new SceneObject("outside");
        var card = new SceneObject("Card") { LocalPosition = new(1, 2, 3), Tag = "card" };
        var shelf = new SceneObject("shelf") { LocalPosition = new(10, 0, 0) };
        var icon = new SceneObject("icon", card) { Active = false };
        var view = card.Add<View>();
        view.Icon = icon;
        view.Elsewhere = outside;
        view.Beside = view;
        view.Enabled = false;
        view.Seen = 5;
        // The stream belongs to the card, so it counts although the view is disabled. It isn't
        // copied: after one frame the source has gone from 5 to 6 and the copy is still at 0.
        card.Each(Stage.Update).Subscribe(_ => view.Seen++);

        var copy = view.Copy(shelf);

        Assert.Equal("Card(Clone)", copy.Name);
        Assert.Equal(("card", new(11, 2, 3)), (copy.Owner.Tag, copy.Owner.Position));
        // References into the copied tree lead to the copies, those to outside objects stay as
        // they are.
        Assert.Same(copy.Owner.Find("icon"), copy.Icon);
        Assert.False(copy.Icon!.Active);
        Assert.Same(outside, copy.Elsewhere);
        Assert.Same(copy, copy.Beside);
        Assert.Equal((false, 0, 1), (copy.Enabled, copy.Seen, copy.Created));
        app.Frames();
        Assert.Equal((0, 6), (copy.Seen, view.Seen));
    }

    [Fact]
    public void A_copied_data_asset_can_be_changed_and_destroyed_by_itself()
    {
        using var app = TestApp.Start();
        var looks = new Looks { Name = "looks", Tints = { 1, 2 } };

        var copy = looks.Copy();
        copy.Tints.Add(3);
        // Destroying the copy must leave the source alive, with its own list.
        copy.DestroyNow();

        Assert.Equal("looks(Clone)", copy.Name);
        Assert.Equal([1, 2], looks.Tints);
        Assert.True(looks.Alive);
    }

    private sealed class View : Component
    {
        [Authored]
        public SceneObject? Icon { get; set; }

        [Authored]
        public SceneObject? Elsewhere { get; set; }

        [Authored]
        public View? Beside { get; set; }

        public int Seen { get; set; }
        public int Created { get; private set; }

        /// <summary>Authored members are there by now.</summary>
        protected override void OnCreate() => Created = Beside == this ? 1 : 0;
    }

    private sealed class Looks : DataAsset
    {
        [Authored]
        public List<int> Tints { get; private set; } = [];
    }
}
