/*
 * Checks how AuthoredType finds, reads, writes and copies the members marked as authored. The
 * nested classes provide the awkward cases: a private field of a base class, a property without a
 * setter, a renamed member, lists, plain objects and structs that hold references. Copy receives a
 * map from old to new objects, and the tests compare which references were exchanged and which
 * were kept.
 */
namespace Engine.Tests;

public sealed class AuthoredTypeTests
{
    private class Base : DataAsset
    {
        /// <summary>
        /// Reflection on Leaf does not list a private field of its base class, so Find and Copy
        /// work for it only if the base class is searched as well.
        /// </summary>
        [Authored]
        private readonly float _speed = 1;

        public float Speed => _speed;
    }

    private sealed class Leaf : Base
    {
        [Authored]
        private readonly List<Place> _places = [];

        [Authored("friend")]
        public Leaf? Other { get; set; }

        [Authored]
        public IReadOnlyList<Leaf?> All { get; set; } = [];

        /// <summary>
        /// There is no setter, yet Set has to turn the 3 into 7 and Copy has to carry the 7 over.
        /// </summary>
        [Authored]
        public int Fixed { get; } = 3;

        public int NotAuthored { get; set; }

        public List<Place> Places => _places;
    }

    private sealed class Place
    {
        [Authored]
        public Vector3 Position { get; set; }

        [Authored]
        public Leaf? Owner { get; set; }
    }

    /// <summary>
    /// Without "property:" the attribute would land on the constructor parameter and not on the
    /// generated property.
    /// </summary>
    private readonly record struct Weighted([property: Authored] Leaf Target, [property: Authored] float Weight);

    private sealed class Constraint : DataAsset
    {
        [Authored]
        public Weighted[] Sources { get; set; } = [];
    }

    [Fact]
    public void Copying_takes_all_authored_members_and_redirects_references_to_the_copies()
    {
        var inside = new Leaf();
        var outside = new Leaf();
        var copyOfInside = new Leaf();
        var original = new Leaf
        {
            Other = inside,
            All = [inside, null, outside],
            NotAuthored = 5,
        };
        AuthoredType.Of(typeof(Leaf)).Find("SPEED")!.Set(original, 4f);
        AuthoredType.Of(typeof(Leaf)).Find("fixed")!.Set(original, 7);
        original.Places.Add(new Place { Position = Vector3.One, Owner = inside });

        var copy = new Leaf();
        // The map has inside alone, so outside stays the same object in the copy. A Place is no
        // key of the map either, but it is duplicated, and the Owner in the duplicate is
        // redirected.
        AuthoredType.Of(typeof(Leaf)).Copy(original, copy, new Dictionary<EngineObject, EngineObject> { [inside] = copyOfInside });

        // NotAuthored keeps its default 0 although the original has 5.
        Assert.Equal((4f, 7, 0), (copy.Speed, copy.Fixed, copy.NotAuthored));
        Assert.Same(copyOfInside, copy.Other);
        Assert.Equal([copyOfInside, null, outside], copy.All);
        var place = Assert.Single(copy.Places);
        Assert.NotSame(original.Places[0], place);
        Assert.Equal(Vector3.One, place.Position);
        Assert.Same(copyOfInside, place.Owner);
    }

    [Fact]
    public void References_inside_a_struct_are_redirected_too()
    {
        var inside = new Leaf();
        var copyOfInside = new Leaf();
        var copy = new Constraint();

        AuthoredType
            .Of(typeof(Constraint))
            .Copy(new Constraint { Sources = [new(inside, 0.5f)] }, copy, new Dictionary<EngineObject, EngineObject> { [inside] = copyOfInside });

        // Weighted is a value type, so the new Target has to end up in the array element itself;
        // changing a boxed copy alone would leave the old reference here.
        Assert.Same(copyOfInside, copy.Sources[0].Target);
        Assert.Equal(0.5f, copy.Sources[0].Weight);
    }

    [Fact]
    public void Members_can_be_read_and_written_through_compiled_accessors()
    {
        var speed = AuthoredType.Of(typeof(Leaf)).Find("speed")!;
        var leaf = new Leaf();

        speed.Setter<float>()(leaf, 2);

        Assert.Equal(2, speed.Getter<float>()(leaf));
    }

    [Fact]
    public void A_member_knows_whether_it_is_optional()
    {
        var leaf = AuthoredType.Of(typeof(Leaf));
        // Being optional follows the nullable annotation: Other is a nullable Leaf, and in All the
        // items are nullable, while Places and Target have no such mark.
        Assert.True(leaf.Find("friend")!.Optional);
        Assert.True(leaf.Find("all")!.ItemsOptional);
        Assert.False(leaf.Find("places")!.Optional);
        Assert.False(AuthoredType.Of(typeof(Weighted)).Find("target")!.Optional);
    }
}
