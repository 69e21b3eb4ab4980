/*
 * Checks the way of a user's look from server to screen and back, the loading of the parts
 * catalogue, creator items and the emote circle. The tests with a TestView talk to test servers
 * and draw real characters, whereas the one about buyers builds a PartsMaster from a message
 * written by hand and the one about emotes only edits a list. Nothing is shared between the tests,
 * so each signs in or starts an app where it needs one.
 */
using Engine;

namespace Tesmira.Features;

public sealed class WardrobeTests
{
    [Fact]
    public void A_saved_look_can_be_loaded_and_worn_and_edited_and_saved_again()
    {
        using var view = TestView.SignIn();
        view.Get<UserAvatarService>().Initialize();
        Assert.True(view.App.Finish(view.Get<UserAvatarService>().FetchUserAvatarsAsync(default)).Ok);
        var parts = view.App.Finish(view.Get<PartsMasterService>().GetPartListAsync(view.Get<UserAvatarService>().GetCurrentUserAvatar()!, default));
        using var context = view.App.Finish(view.Get<CharacterViewFactory>().CreateCharacterViewAsync(parts, null, default));
        Assert.NotNull(context?.CharacterView);

        // The containers are indexed by the selected look's id, so the looks have to be fetched
        // first.
        var container = view.Get<UserAvatarService>().AvatarPartsContainers.CurrentValue![view.Get<UserAvatarService>().CurrentSelectId];
        Assert.NotEmpty(container.SelectedPartsSets);
        var hair = container.SelectedPartsSets.First(set => set.CategoryEnum == PartsSetCategory.Hair);
        // The copy drops the hair's old texture entry before it adds the new one, so that the set
        // has a single choice. The adjusted transforms are replaced as a whole.
        var edited = container with
        {
            Tall = 0.25f,
            SelectedTextures =
            [
                .. container.SelectedTextures.Where(texture => texture.PartsSetId != hair.Id),
                new SelectedTexture(PartsSetCategory.Hair, new SelectColor("", "0003", "#112233", "#445566", "#778899"), hair.Id),
            ],
            SelectedAdjustedTransforms =
            [
                new AdjustedTransform
                {
                    PartsSetId = hair.Id,
                    Scale = 40,
                    RotationZ = -7,
                },
            ],
        };
        Assert.True(view.App.Finish(view.Get<AvatarRepository>().UpdateAvatarAsync(edited.ToUserAvatar(), default)).Ok);
        // Fetching again replaces the looks held by the service, so what is compared below has
        // been through the server.
        Assert.True(view.App.Finish(view.Get<UserAvatarService>().FetchUserAvatarsAsync(default)).Ok);
        var saved = view.Get<UserAvatarService>().GetCurrentUserAvatar()!;

        Assert.Equal(0.25f, saved.Tall);
        var worn = saved.PartsSets.First(item => item.Id == hair.Id);
        Assert.Equal(("0003", "#112233", "#778899", 40f, -7f), (worn.Texture, worn.Color1, worn.Color3, worn.Scale, worn.RotationZ));
        // Turning the look into its message and back must lose nothing, or the parts set would
        // differ from itself.
        Assert.Equal(worn, new UserAvatar(saved.ToProtobuf()).PartsSets.First(item => item.Id == hair.Id));
    }

    [Fact]
    public void A_missing_first_catalogue_is_reported_to_the_user_once()
    {
        using var view = TestView.SignIn();
        var errors = new ErrorHandler();
        var notices = new List<bool>();
        using var listening = errors.OnError.Subscribe(error => notices.Add(error.ShowType != ShowType.LogOnly));
        // A service of its own, because the view's may already have a catalogue and would then
        // have no first failure to report.
        using var catalogue = new PartsMasterService(view.Get<AvatarRepository>(), errors, new ConfigurationAdapter());
        // The fault lasts until "well" is sent, so both attempts of the loop meet it.
        view.Servers.Command("fault avatar/master=500");
        for (var asked = 0; asked < 2; asked++)
        {
            // The subscription is made before the load starts. Made afterwards, it could miss the
            // error and wait in vain.
            var failed = errors.OnError.FirstAsync();
            catalogue.LoadMasterData(force: false).Forget();
            view.App.Finish(failed);
        }
        // The first failure is shown to the user and the second is only logged, hence true and
        // then false.
        Assert.Equal([true, false], notices);

        view.Servers.Command("well");
        Assert.NotNull(view.App.Finish(catalogue.WaitLoadMasterAsync(default)));
    }

    [Fact]
    public void A_created_item_has_its_makers_colours_and_pictures()
    {
        using var view = TestView.SignIn();
        view.Get<UserAvatarService>().Initialize();
        view.App.Finish(view.Get<PartsMasterService>().WaitLoadMasterAsync(default));
        var look = ClosetUtil.GetDefaultByOriginal(Original.F001)[0];
        // Only the trunk part is turned into a creator item. The other parts stay as they are, so
        // the character is otherwise complete.
        var parts = view.Get<PartsMasterService>()
            .GetPartList(look)
            .Select(part =>
                part.Slot != Slot.Trunk
                    ? part
                    : part with
                    {
                        Texture = "0002",
                        IsCreator = true,
                        VariantParams =
                        [
                            new AvatarCreatorVariantParam { Type = "Color2", Values = ["#000001", "#123456"] },
                            new AvatarCreatorVariantParam { Type = "Width1", Values = ["50"] },
                            new AvatarCreatorVariantParam { Type = "Texture1", Values = ["gone"] },
                        ],
                    }
            )
            .ToList();
        using var context = view.App.Finish(view.Get<CharacterViewFactory>().CreateCharacterViewAsync(parts, null, default))!;
        // Looks for the first costume material on the trunk's mesh, since the creator's values end
        // up as properties of that material.
        var cloth = context
            .CharacterView!.Owner.GetAllBelow<Renderer>()
            .Where(renderer => renderer.Owner.Name.EndsWith("_Trunk_Mesh", StringComparison.Ordinal))
            .SelectMany(renderer => renderer.Materials)
            .First(CostumeColors.IsCostumeShader);

        // Texture "0002" picks the second of the two Color2 values. Width1 is a percentage, so 50
        // arrives as 0.5 in the texture's X scale.
        Assert.Equal("#123456", ColorUtil.ToHex(cloth.GetColor("_CostumeLayerColor2")));
        Assert.Equal(0.5f, cloth.GetVector("_CostumeLayerTexUV1").X, 0.001f);
        var picture = cloth.GetTexture("_CostumeLayerTex1");
        // No picture named "gone" is provided, and the material must then still hold a texture,
        // one pixel wide.
        Assert.Equal(1, picture!.Width);
        // The picture belongs to the context and must go with it. The using statement disposes of
        // the context once more at the end, so a second Dispose has to be harmless.
        context.Dispose();
        view.App.Frames(2);
        Assert.False(picture.Alive);
    }

    [Fact]
    public void A_user_without_a_look_wears_the_default_one()
    {
        using var view = TestView.SignIn();
        // Asking for an unknown user is no error: the answer is Ok and holds the default look of
        // body F001.
        var look = view.App.Finish(view.Get<AvatarRepository>().GetAvatarAsync("nobody", default));
        Assert.True(look.Ok);
        Assert.Equal("F001", look.Result.BaseBody);
        Assert.NotEmpty(look.Result.PartsSets);
    }

    [Fact]
    public void Created_items_have_their_own_parts_and_belong_to_their_buyers()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        // One ordinary set with two parts serves as the base of two creator items. These bring
        // colours and parameters but no parts, which have to come from the base.
        var message = new Api.AvatarMasterResponse
        {
            PartsSets =
            {
                new Api.PartsSet
                {
                    Id = 1,
                    CodeName = "To0001_F001_Tee",
                    Type = "Free",
                    Category = "Tops",
                    Thumbnail = "tee",
                },
            },
            Parts =
            {
                new Api.Part
                {
                    Id = 7,
                    PartsSetId = 1,
                    Slot = Slot.Trunk,
                },
                new Api.Part
                {
                    Id = 8,
                    PartsSetId = 1,
                    Slot = Slot.LeftArm,
                },
            },
        };
        foreach (var id in new ulong[] { 20, 21 })
            message.Creators.Add(
                new Api.Creator
                {
                    Id = id,
                    Type = "Purchased",
                    Category = "Tops",
                    BasePartsSetId = 1,
                    ClosetColors = { "#111111", "#222222", "#333333" },
                    VariantParams =
                    {
                        new Api.VariantParam { Type = "Color1", Values = { "#aabbcc" } },
                    },
                }
            );
        var master = new PartsMaster(message);
        // Of the three owned colours only "2" names one of the item's three. "11" is out of range
        // and "x" is no number, and neither may break the reading.
        master.ApplyUserAcquiredStatus([
            new UserItem { PartsSetId = 21, ColorId = "2" },
            new UserItem { PartsSetId = 21, ColorId = "11" },
            new UserItem { PartsSetId = 21, ColorId = "x" },
        ]);

        // Copied parts are numbered upwards from 1000001, two for each creator item: item 20 gets
        // 1000001 and 1000002, item 21 the next two.
        Assert.Equal([1000003, 1000004], master.FindPartsSetById(21)!.Parts.Select(part => part.Id));
        // Color1 has a single value, which must also answer for colour index 3.
        Assert.Equal("#aabbcc", master.FindPartById(1000004)!.GetParam("Color1")!.GetRawValue(3));
        Assert.Equal("To0001_F001_Tee", master.FindPartsSetById(21)!.CodeName);
        // The free set counts as acquired without a user item, item 20 does not, and item 21 does
        // through its owned colour.
        Assert.Equal([true, false, true], new[] { 1, 20, 21 }.Select(id => master.FindPartsSetById(id)!.Acquired));
        Assert.Equal("0002", master.FindPartsSetById(21)!.GetSelectColorFirstAvailable()?.TextureName);
        Assert.Null(master.FindPartsSetById(20)!.GetSelectColorFirstAvailable());
        Assert.Equal("", master.FindPartsSetById(21)!.GetColorHtmlString("0001"));
    }

    [Fact]
    public void Emotes_change_places_on_their_circle()
    {
        var circle = new List<SelectedAvatarEmote>();
        // The circle has the slots 0 to 3, so an emote for slot 4 is dropped and the list stays
        // empty.
        SelectedAvatarEmote.UpdateList(circle, new SelectedAvatarEmote(4, 9, "hop"));
        Assert.Empty(circle);
        SelectedAvatarEmote.UpdateList(circle, new SelectedAvatarEmote(0, 1071, "bow"));
        SelectedAvatarEmote.UpdateList(circle, new SelectedAvatarEmote(2, 9, "hop"));
        // The first valid update fills up the whole circle. Slot 0 takes 1071, slot 1 holds 1070
        // in exchange, slot 2 is then overwritten with 9, and slot 3 keeps 1073, which the test
        // never set.
        Assert.Equal([(0, 1071), (1, 1070), (2, 9), (3, 1073)], circle.Select(emote => (emote.Index, emote.PartsSetId)));
    }
}
