namespace Tesmira.Features;

public class RoomUpdateTests
{
    private const int Carpet = 9;

    /// <summary>Two programs of one user began with a table (1), a chair (2) and a carpet. Pieces are written as kind:id@x, or with a parent as kind:id/parent.</summary>
    [Theory]
    [InlineData("T:1 C:2", "T:1 C:2 L:3", "T:1 C:2 L:3")] // they have added a lamp
    [InlineData("T:1 C:2 V:3", "T:1 C:2 L:3", "T:1 C:2 V:4 L:3")] // each has added a piece, both under the same id
    [InlineData("T:1 C:2 V:3", "T:1 C:2 D:3 L:4/3", "T:1 C:2 V:5 D:3 L:4/3")] // what stands on the other's piece stays there
    [InlineData("T:1 C:2 D:3 L:4/3", "T:1 C:2 V:3", "T:1 C:2 D:5 L:4/5 V:3")] // and what stands on the own one
    [InlineData("T:1 C:2@5", "T:1 L:2", "T:1 C:3@5 L:2")] // moved here, while they have put it away and a lamp has got its id
    [InlineData("T:1@5 C:2", "T:1 C:2@7", "T:1@5 C:2@7")] // each has moved a piece
    [InlineData("T:1@5 C:2", "T:1@7 C:2", "T:1@5 C:2")] // both have moved the same one
    [InlineData("T:1", "T:1 C:2@7", "T:1")] // removed here
    [InlineData("T:1 C:2", "T:1", "T:1")] // removed there
    [InlineData("T:1 C:2 S:3", "T:1 C:2 S:4", "T:1 C:2 S:3")] // both have placed the only sofa
    public void Two_programs_decorate_the_same_room(string own, string after, string joined) =>
        Assert.Equal(Read(joined), new RoomUpdate("1", Read("T:1 C:2"), Read(after), static kind => kind == 'S' ? 1 : 100).ApplyTo(Read(own)));

    [Fact]
    public void The_newest_carpet_counts_unless_both_have_changed_it()
    {
        static IReadOnlyList<RoomFurniturePlacementModel> Room(int carpet) => [new(carpet)];
        var update = new RoomUpdate("1", Room(Carpet), Room(10), static _ => 100);
        Assert.Equal(Room(10), update.ApplyTo(Room(Carpet)));
        Assert.Equal(Room(11), update.ApplyTo(Room(11)));
    }

    private static IReadOnlyList<RoomFurniturePlacementModel> Read(string room) =>
        [
            new(Carpet),
            .. from piece in room.Split(' ')
            let parts = piece.Split(':', '@', '/')
            select new RoomFurniturePlacementModel(
                parts[0][0],
                PositionX: piece.Contains('@') ? int.Parse(parts[2]) : 0,
                InstanceId: int.Parse(parts[1]),
                ParentInstanceId: piece.Contains('/') ? int.Parse(parts[2]) : 0
            ),
        ];
}
