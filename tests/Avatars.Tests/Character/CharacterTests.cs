using Engine;

namespace Tesmira.Avatars;

public sealed class CharacterTests
{
    [Theory]
    [InlineData("F001", "Ha0004:5 To0005 Bo0002 Sh0002 AG0001")]
    [InlineData("M001", "Ha0002:6 SC0002 Sh0001 AH0001")]
    public void A_look_becomes_a_character_that_wears_all_of_it(string body, string items)
    {
        using var room = new DressingRoom();
        var look = DressingRoom.Look(body, items);
        using var context = room.Dress(look);
        var character = context!.CharacterView!;

        Assert.True(character.Owner.ActiveInScene);
        Assert.Equal(body, character.Original.ToString());
        var meshes = look.Where(part => part.Slot is not (Slot.Background or Slot.FaceMouth)).Select(part => character.Owner.Find(part.Name));
        Assert.All(meshes, mesh => Assert.NotNull(mesh));
        Assert.All(character.Owner.GetAllBelow<SkinnedRenderer>(), renderer => Assert.DoesNotContain(null, renderer.Bones));
        Assert.Equal(character.Owner, Assert.Single(App.Scene.Roots));
    }

    [Theory]
    [InlineData(Slot.Trunk)]
    [InlineData(Slot.FaceMouth)]
    public void A_look_with_a_missing_part_gives_nobody_and_says_which_part_it_was(string slot)
    {
        using var room = new DressingRoom();
        var said = new List<string>();
        using var _ = App.Log.Written.Subscribe(entry => said.Add(entry.Message));
        var look = DressingRoom.Look("F001", "To0005").ConvertAll(part => part.Slot == slot ? part with { Name = "To9999_F001_Gone" } : part);

        Assert.Null(room.Dress(look));
        room.App.Frames();
        Assert.Empty(App.Scene.Roots);
        Assert.Contains(said, message => message.Contains("missing or broken: To9999_F001_Gone"));
    }
}
