/*
 * Checks where players end up when furniture appears on top of them. TestYard supplies the player
 * and moves time on, RoomPlaces proposes a place, and a further walk without input shows whether
 * physics leaves the player there.
 */
namespace Tesmira.Worlds;

public sealed class RoomPlacesTests : IDisposable
{
    private readonly TestYard _yard = new();
    private readonly RoomPlaces _places = new();

    public void Dispose() => _yard.Dispose();

    /// <summary>
    /// The box is centred on the player. Beside the chair or before the shallow table there is
    /// floor within 1 m, but a table 8 m deep leaves none, so its top at 0.5 is the place.
    /// </summary>
    [Theory]
    [InlineData(0.46f, 0.9f, 0.46f, 0)] // a chair
    [InlineData(5, 0.9f, 1, 0)]
    [InlineData(5, 0.5f, 8, 0.5f)] // tables from wall to wall
    public void Whoever_furniture_was_put_upon_stands_beside_or_before_it_and_is_not_thrown_into_the_air(
        float width,
        float height,
        float depth,
        float floor
    )
    {
        var player = _yard.PlayerAt(0);
        AddFurniture(new(width, height, depth));
        // The player is moving upwards when placed. If PlaceAt kept that speed, the last check
        // would find them more than 0.02 away.
        player.Leap(10);
        _yard.Walk(player, Vector2.Zero, 0.1f);
        var place = _places.FindNear(Vector3.Zero, static _ => false);
        player.PlaceAt(place);

        Assert.Equal(floor, place.Y, 0.01);
        Assert.InRange(place.Z, 0, 1);
        Assert.Equal(0, Vector3.Distance(place, _yard.Walk(player, Vector2.Zero, 0.2f)), 0.02);
    }

    [Fact]
    public void A_table_that_is_moved_past_somebody_throws_them_no_higher_than_itself()
    {
        var player = _yard.PlayerAt(0);
        var table = AddFurniture(new(1, 0.75f, 1));
        _yard.Walk(player, Vector2.Zero, 0.04f);
        table.Destroy();
        var highest = 0f;
        // The peak is taken in every update, as the player may be back on the floor at the end. At
        // least 0.1 proves that the table pushed at all, and 0.8 leaves a small margin above its
        // 0.75.
        using (player.Owner.Each(Stage.Update).Subscribe(_ => highest = Math.Max(highest, player.Owner.Position.Y)))
            _yard.Walk(player, Vector2.Zero, 1);
        Assert.InRange(highest, 0.1f, 0.8f);
    }

    [Fact]
    public void Nobody_is_led_to_where_another_stands() =>
        Assert.NotEqual(Vector3.Zero, _places.FindNear(Vector3.Zero, static spot => spot == Vector3.Zero));

    private static SceneObject AddFurniture(Vector3 size)
    {
        // Raising the centre by half the height puts the bottom of the box on the floor.
        var furniture = new SceneObject("Furniture")
        {
            Layer = LayerValue.MultiGameLayer,
            Position = new(0, size.Y / 2, 0),
            LocalScale = size,
        };
        furniture.Add<BoxCollider>();
        return furniture;
    }
}
