/*
 * Checks that template files become the right objects: members, references and nested data in one
 * test, changes to a used template in the other. Both write XML into an AssetFolder, start an app,
 * load an ObjectTemplate and look at the resulting tree, either through its Root or through an
 * instance from Create. Both also expect TemplateCheck to find nothing, so the files have to be
 * free of faults.
 */
namespace Engine.Tests;

public sealed class TemplateTests
{
    [Fact]
    public void A_template_sets_members_and_references()
    {
        using var files = new AssetFolder()
            .With(
                "Rooms/Hall.xml",
                """
                <Object name="Hall" layer="World" at="1 2 3">
                  <Room door="Wall/Door" tariff="Rooms/Summer" guest="Rooms/Hall" spare="Rooms/Spare" visitors="World Default">
                    <Seats>
                      <Item position="1 0 0" cushion="Door" />
                      <Item position="0 0 2" />
                    </Seats>
                  </Room>
                  <Object name="Wall" active="false">
                    <Object name="Door" angles="0 90 0" />
                    <Object name="Spot"><Lamp power="2" /></Object>
                  </Object>
                  <Object name="CeilingLamp"><Lamp power="0.5" tint="#FF0000" title="@lamp" /></Object>
                  <Object name="Spot"><Lamp power="3" /></Object>
                </Object>
                """
            )
            .With("Rooms/Spare.xml", """<Object name="Spare"><NightLamp power="9" /></Object>""")
            .With("Rooms/Summer.xml", """<Tariff prices="3 5" rise="0:0 2:1"><Next prices="7" /></Tariff>""");
        // Makes "World" known as a layer, which the file uses by name; it gets the number 1.
        using var app = files.Start("World");

        var template = App.Assets.Load<ObjectTemplate>("Rooms/Hall")!;
        var hall = template.Root;
        var room = hall.Require<Room>();

        // The layer is set on the root alone, yet the ceiling lamp's object has it too, so
        // children take it over from their parent.
        Assert.Equal(("Hall", new Vector3(1, 2, 3), 1), (hall.Name, hall.LocalPosition, hall.Layer));
        Assert.Equal(
            ("@lamp", 0.5f, new Color(1, 0, 0), 1),
            (room.CeilingLamp.Title, room.CeilingLamp.Power, room.CeilingLamp.Tint, room.CeilingLamp.Owner.Layer)
        );
        // The attribute gives the path "Wall/Door", while Find and the cushion reach the same
        // object by its bare name, at any depth.
        Assert.Same(hall.Find("Door"), room.Door);
        Assert.False(hall.Find("Wall")!.Active);
        // No attribute names these lamps. Both objects called "Spot" are found, even the one under
        // the inactive Wall, in the order of the file: 2, then 3.
        Assert.Equal([2, 3], room.Spot.Select(lamp => lamp.Power));
        Assert.Equal([new Vector3(1, 0, 0), new Vector3(0, 0, 2)], room.Seats.Select(seat => seat.Position));
        Assert.Same(room.Door, room.Seats[0].Cushion);
        // A list of layer names becomes a bit mask: World is layer 1 and gives 0b10, Default gives
        // 0b01, together 0b11.
        Assert.Equal(0b11u, room.Visitors);
        // Hall names itself as guest. The reference leads back to the same template instead of
        // loading it again without end.
        Assert.Same(template, room.Guest);
        // The path leads to another template, whose root has a NightLamp; that fits because it is
        // a Lamp.
        Assert.Equal(9, room.Spare!.Power);
        Assert.Equal([3, 5], room.Tariff!.Prices);
        // The curve runs from 0 at 0 to 1 at 2, so a straight line has 0.5 / 2 = 0.25 at 0.5.
        Assert.Equal(0.25f, room.Tariff.Rise.At(0.5f), 5);
        Assert.Equal([7], room.Tariff.Next!.Prices);
        Assert.Empty(TemplateCheck.Run());
        // Loading builds the template's tree but puts no "Hall" into the scene.
        Assert.Null(App.Scene.Find("Hall"));
    }

    [Fact]
    public void Changes_to_a_used_template_are_merged_by_name_and_type()
    {
        // In the first use, the Lamp matches by type, "CeilingLamp" matches by name although it
        // sits deeper, inside Socket, and "Extra" matches nothing. The second use changes nothing
        // and shows that the first one left the template itself alone.
        using var files = new AssetFolder()
            .With(
                "Bulb.xml",
                """
                <Object name="Bulb">
                  <Lamp power="2" title="plain" />
                  <Object name="Socket"><Object name="CeilingLamp"><Lamp power="4" /></Object></Object>
                  <Room />
                </Object>
                """
            )
            .With(
                "Street.xml",
                """
                <Object name="Street">
                  <Use template="Bulb" name="First" scale="2 2 2">
                    <Lamp title="changed" />
                    <Object name="CeilingLamp"><NightLamp dimmed="true" /></Object>
                    <Object name="Extra" />
                  </Use>
                  <Use template="Bulb" />
                </Object>
                """
            );
        using var app = files.Start();

        var street = App.Assets.Load<ObjectTemplate>("Street")!.Create();
        var first = street.Children[0];
        var second = street.Children[1];

        Assert.Equal(("First", "Bulb"), (first.Name, second.Name));
        Assert.Equal(new Vector3(2), first.LocalScale);
        // The attribute given replaces the title; the power, which is not mentioned, stays 2.
        Assert.Equal(("changed", 2), (first.Require<Lamp>().Title, first.Require<Lamp>().Power));
        // The NightLamp replaces the Lamp instead of joining it, hence the single component, and
        // it takes over the power 4.
        var night = Assert.IsType<NightLamp>(Assert.Single(first.Find("CeilingLamp")!.GetAll<Lamp>()));
        Assert.Equal((true, 4), (night.Dimmed, night.Power));
        // The Room's reference must lead to the replacement and not to the Lamp that was there
        // before.
        Assert.Same(night, first.Require<Room>().CeilingLamp);
        Assert.Equal("Socket", night.Owner.Parent!.Name);
        // An object without a counterpart is added directly below the root of the used template.
        Assert.Same(first, first.Find("Extra")!.Parent);
        Assert.Equal("plain", second.Require<Lamp>().Title);
        Assert.IsType<Lamp>(second.Require<Room>().CeilingLamp);
        Assert.Empty(TemplateCheck.Run());
    }
}
