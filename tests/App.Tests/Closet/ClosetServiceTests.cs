/*
 * Drives the closet against local servers, from a tap on an item to the look that comes back after
 * a save. Open signs in and fetches the catalogue and the looks, which Item and Worn need before
 * they can read anything. Most tests note what Worn returns, change something through Wear or the
 * closet, and compare again, often after a second Fetch that brings in what the servers hold.
 * Commands such as "fault avatar/update=500" make a request fail or wait, and "well" ends that.
 */
using Engine;
using Tesmira.LocalServers;

namespace Tesmira.Features;

public sealed class ClosetServiceTests
{
    private static CancellationToken Never => CancellationToken.None;

    [Fact]
    public void A_palette_colour_without_values_can_be_mixed_further()
    {
        using var view = Open(out var closet);
        // The colour has a number but no hex values, so the closet must take them from the
        // palette. Numbers start at 1, so "0010" is the entry at index 9.
        closet.SelectTexture(new("", "0010", "", "", ""), PartsSetCategory.Hair, -1, isForceOverwrite: true);
        var white = closet.FindTextureOf(Item(closet, "Ha0001_F001"))!.Value.Texture;
        Assert.Equal(ColorUtil.HairColors[9].GetCombinedHexColors(), white.GetCombinedHexColors());
    }

    [Fact]
    public void Won_eyes_are_saved_in_the_colour_of_the_eyes_that_they_replace()
    {
        using var view = Open(out var closet);
        // Grants the item on the servers only; the closet still works with what Open fetched.
        view.Servers.Command("item 5307", view.Servers.Get<Users>().FindOrMake("anna"));
        closet.SelectTexture(new("", "0008", "", "", ""), PartsSetCategory.Eyes, -1, isForceOverwrite: true);
        // Wear offers the first iris colour without force, so the colour "0008" chosen before, at
        // index 7 of the palette, has to survive the change of eyes.
        Wear(closet, "FE0006_F001");
        Assert.NotNull(view.App.Finish(closet.SaveAllAvatars(Never)));
        Fetch(view);
        Assert.Contains(Worn(closet), part => part.StartsWith("FE0006") && part.Contains(ColorUtil.IrisColors[7].HexColor1));
    }

    [Fact]
    public void A_saved_look_is_loaded_unchanged_and_other_looks_keep_their_names()
    {
        using var view = Open(out var closet);
        var names = closet.AvatarPartsContainers!.Select(look => look.Name).ToList();
        // Own hex values under the number of a palette colour: they must come back from the
        // servers as they are and not be replaced by the values of "0001".
        var mixed = new SelectColor("", "0001", "#112233", "#445566", "#778899");
        closet.SelectTexture(mixed, PartsSetCategory.Hair, -1, isForceOverwrite: true);
        Wear(closet, "Ha0001_F001");
        Wear(closet, "SC0001_F001");
        closet.SelectAvatarEmote(0, Item(closet, "GE0006"), withAnimation: false);
        closet.Change(look => look with { Tall = 0.25f });
        var before = Worn(closet);

        Assert.NotNull(view.App.Finish(closet.SaveAllAvatars(Never)));
        // Loads the looks again, so that the comparison below covers what was stored and not just
        // what the closet still remembered.
        Fetch(view);

        Assert.Equal(before, Worn(closet));
        Assert.Contains(before, part => part.StartsWith("Ha0001") && part.Contains("#112233"));
        // The dress SC0001 covers the top, so the top must be missing from the look before it is
        // saved.
        Assert.DoesNotContain(before, part => part.StartsWith("To0004"));
        // The emote put into slot 0 must come first after loading, because the order of the slots
        // is saved too.
        Assert.Equal([1073, 1071, 1072, 1070], closet.SelectedAvatarEmotes.CurrentValue.Select(emote => emote.PartsSetId));
        Assert.Equal(names, closet.AvatarPartsContainers!.Select(look => look.Name));
    }

    [Fact]
    public void Who_puts_back_what_they_wore_has_nothing_to_save()
    {
        using var view = Open(out var closet);
        // Sets the state that HasEdits compares with. Putting the first top back makes the look
        // equal to it again, so the number of taps doesn't count.
        closet.BackupAllAvatar();
        Wear(closet, "To0005_F001");
        Assert.True(closet.HasEdits);
        Wear(closet, "To0004_F001");
        Assert.False(closet.HasEdits);
    }

    [Fact]
    public void A_new_avatar_never_replaces_one_that_the_user_has_edited()
    {
        using var view = Open(out var closet);
        var readyMade = view.App.Finish(view.Get<SignUpService>().SetupAsync(Never)).Result.Select(static preset => preset.UserAvatar).ToList();
        var worn = closet.SelectedId;
        // The selected look still equals a ready-made one, so it counts as unedited and is offered
        // first.
        Assert.Equal(worn, closet.FindLookForNewAvatar(readyMade));

        var made = new HashSet<int>();
        // Ends when no look is free any more. Should an id be offered twice, the assertion on Add
        // stops the test instead of letting it loop forever.
        while (closet.FindLookForNewAvatar(readyMade) is { } free)
        {
            Assert.True(made.Add(free));
            // A height of its own makes this look differ from the ready-made ones, so the next
            // search has to pass it over. The heights run 0.01, 0.02 and so on.
            closet.Change(look => look with { Tall = 0.01f * made.Count });
            Assert.NotNull(view.App.Finish(closet.SaveAsLook(free, Never)));
            Assert.Equal(free, closet.SelectedId);
        }

        Assert.Equal(UserAvatarService.AvatarLookMaxForCloset, made.Count);
        Fetch(view);
        // Index counts from 0, hence the + 1. The stored heights are sorted because looks may be
        // filled in any order; a look that was overwritten would leave a gap in the row.
        Assert.Equal(
            made.Index().Select(static look => 0.01f * (look.Index + 1)),
            closet.AvatarPartsContainers!.Take(made.Count).Select(static look => look.Tall).Order()
        );
    }

    [Fact]
    public void The_stage_never_gets_parts_of_two_bodies()
    {
        using var view = Open(out var closet);
        var bodies = new List<Original>();
        // Single throws as soon as a published look mixes parts of two bodies. Parts that belong
        // to no body are left out first.
        closet.SelectedParts.Subscribe(look =>
            bodies.Add(look.Parts!.Select(part => OriginalUtil.Estimate(part.Name)).Where(body => body != Original.Undefined).Distinct().Single())
        );

        closet.Change(static look => look with { BaseBody = nameof(Original.M001) });
        // The hair is exchanged for its counterpart on the other body but keeps its own mixed
        // colour.
        Assert.Contains(Worn(closet), part => part.StartsWith("Ha0003_M001") && part.Contains("#bcabf2"));
        closet.SelectAvatarLook(2);
        closet.SelectAvatarLook(1);

        // The first value arrives on subscribing, and each of the three changes may publish just
        // one more. A half-finished look in between would lengthen the list.
        Assert.Equal([Original.F001, Original.M001, Original.F001, Original.M001], bodies);
    }

    [Fact]
    public void An_item_keeps_its_last_colour_on_another_body()
    {
        using var view = Open(out var closet);
        var polo = Item(closet, "To0006_F001");
        // IdOf takes an index from 0, so the last colour is at the count minus one.
        var last = PartsSet.IdOf(polo.AvailableColorsCount - 1);
        closet.SelectPartsSetListWithColor([new SimplePartsSetIdAndColor(polo.Id, last)]);
        closet.Change(static look => look with { BaseBody = nameof(Original.M001) });
        // The second word of a line from Worn is the colour number.
        Assert.Contains(Worn(closet), part => part.StartsWith("To0006_M001") && part.Split(' ')[1] == last);
    }

    [Fact]
    public void A_failed_save_keeps_the_edits_of_a_window_and_undoes_a_change_on_air()
    {
        using var view = Open(out var closet);
        var saved = Worn(closet);
        Wear(closet, "To0005_F001");
        var edited = Worn(closet);
        view.Servers.Command("fault avatar/update=500");

        // Null means that the save failed. The window keeps the edits so that the user can try
        // again.
        Assert.Null(view.App.Finish(closet.SaveKeepingEdits(Never)));
        Assert.Equal(edited, Worn(closet));
        view.App.Finish(view.Get<LiveClosetService>().WearPartsSetList([new SimplePartsSetIdAndColor(Item(closet, "To0006_F001").Id, "1")], Never));
        // The live closet goes back to the saved look, which also drops the To0005 that was still
        // unsaved from before.
        Assert.Equal(saved, Worn(closet));
    }

    [Fact]
    public void Looks_chosen_on_air_are_saved_in_order_and_a_failed_one_is_not_applied_later()
    {
        using var view = Open(out var closet);
        var live = view.Get<LiveClosetService>();
        var shown = new List<int>();
        live.OnUserAvatarChanged.Subscribe(look => shown.Add(look.Id));
        // Starts the second choice without waiting for the first, so the service itself has to
        // keep them in order.
        view.App.Finish(Task.WhenAll(live.SelectAvatarLook(1, Never), live.SelectAvatarLook(2, Never)));
        Assert.Equal([1, 2], shown);

        view.Servers.Command("fault avatar/update=500");
        Assert.False(view.App.Finish(live.SelectAvatarLook(0, Never)));
        // The failed choice of look 0 is rolled back, and look 2 stays selected.
        Assert.Equal(2, closet.SelectedId);
        // Subscribes before the servers recover, because a save that finished earlier would be
        // missed.
        var nextSave = view.Get<UserAvatarService>().Saved.FirstAsync(Never);
        view.Servers.Command("well");
        view.App.Finish(nextSave);
        Fetch(view);

        // Had the failed choice been kept for a later attempt, the servers would now name look 0.
        Assert.Equal(2, view.Get<UserAvatarService>().CurrentSelectId);
    }

    [Fact]
    public void A_look_deleted_on_air_is_gone_only_once_that_is_saved()
    {
        using var view = Open(out var closet);
        var looks = closet.AvatarPartsContainers!;
        var deleted = new List<int>();
        closet.LookDeleted.Subscribe(deleted.Add);
        closet.DeleteCurrentAvatarLookWithoutSave();
        // Takes the first deletion back before it was saved, so it must not be reported later
        // either.
        closet.RestoreAvatarPartsContainers(looks);
        // Continues with look 2 selected, which makes it the one that the next deletion removes.
        closet.CancelWithoutSave(2);
        closet.DeleteCurrentAvatarLookWithoutSave();
        Assert.Empty(deleted);

        view.App.Finish(closet.SaveAllAvatars(Never));
        Fetch(view);

        Assert.Equal([2], deleted);
        // Look 3 has moved into the place of the deleted look 2, and the look before it is
        // selected.
        Assert.Equal((1, looks[3].Name), (closet.SelectedId, closet.AvatarPartsContainers![2].Name));
    }

    [Fact]
    public void Who_leaves_a_closet_that_still_loads_saves_nothing_of_a_live_that_has_ended()
    {
        using var view = Open(out var closet);
        var looks = closet.AvatarPartsContainers!.Select(static look => look.Key).ToList();
        // Makes two edits that exist in the closet alone. Closing the live and cancelling must
        // discard both.
        closet.DeleteCurrentAvatarLookWithoutSave();
        closet.AddAvatarLookWithoutSave(closet.AvatarPartsContainers!.Count);
        view.Get<AppLifecycleService>().Close();
        closet.Cancel();
        // Leaves time for a late save or load to do harm before the state is checked.
        view.App.Seconds(2);
        Assert.Null(closet.PartsSets.CurrentValue);

        Fetch(view);
        Assert.Equal(looks, closet.AvatarPartsContainers!.Select(static look => look.Key));
    }

    /// <summary>
    /// In the first case the dress SC0001 pushes out the jeans Bo0003; the top To0005 then pushes
    /// out the dress, which frees the legs, and the jeans return. The second case does the same
    /// with the top.
    /// </summary>
    [Theory]
    [InlineData("Bo0003", "SC0001", "To0005")] // the jeans, when a top replaces the dress
    [InlineData("To0005", "SC0002", "Bo0003")] // the top, when jeans replace the suit
    public void What_an_item_of_another_kind_had_replaced_comes_back_once_there_is_room(string first, string triedOn, string then)
    {
        using var view = Open(out var closet);
        Wear(closet, first + "_F001");
        Wear(closet, triedOn + "_F001");
        Assert.DoesNotContain(Worn(closet), part => part.StartsWith(first));
        Wear(closet, then + "_F001");
        Assert.Contains(Worn(closet), part => part.StartsWith(first));
        // The item must also be marked in the list, not just be worn on the stage.
        Assert.True(Item(closet, first + "_F001").Selected);
    }

    [Fact]
    public void No_wig_hides_the_hair_that_was_chosen()
    {
        using var view = Open(out var closet);
        Wear(closet, "Wi0001_F001");
        Wear(closet, "Ha0001_F001");
        Assert.DoesNotContain(Worn(closet), part => part.StartsWith("Wi0001"));
    }

    [Fact]
    public void What_is_worn_because_nothing_was_chosen_counts_as_selected()
    {
        using var view = Open(out var closet);
        Wear(closet, "SC0001_F001");
        // Restoring the look makes the closet forget what the dress had replaced, so Bo0001 can
        // only come back as the default for bare legs.
        closet.RestoreAvatar(closet.GetEditedAvatar()); // as if the look had been saved with the dress
        Assert.False(Item(closet, "Bo0001_F001").Selected);
        Wear(closet, "To0005_F001");
        Assert.True(Item(closet, "Bo0001_F001").Selected);
    }

    [Fact]
    public void Ending_a_fitting_restores_the_look()
    {
        using var view = Open(out var closet);
        var saved = Worn(closet);
        closet.BackupAllAvatar();
        closet.CustomMode.Value = new ClosetCustomMode(ClosetMode.Gacha);
        var dress = Item(closet, "SC0001_F001");

        closet.SelectAutoTryOnPartsSetList([new SimplePartsSetIdAndColor(dress.Id, "0001")]);
        // While the dress is tried on, it covers the top, so the category of tops must not count
        // as chosen.
        Assert.False(closet.IsAlreadySelectedByCategory(PartsSetCategory.Tops));
        closet.TakeOffBySamePartSetSelection(dress.Id);

        // Compares just the name and the colour number of the parts; hex values and heights are
        // left out.
        Assert.Equal(saved.Select(Name), Worn(closet).Select(Name));
        static string Name(string part) => string.Join(' ', part.Split(' ')[..2]);
    }

    [Fact]
    public void A_list_requested_before_a_save_does_not_restore_the_old_look()
    {
        using var view = Open(out var closet);
        view.Servers.Command("fault avatar/list=late");
        // The request is started but not awaited, so that the save below overtakes it and its
        // answer is out of date on arrival.
        var late = view.Get<UserAvatarService>().FetchUserAvatarsAsync(Never);
        view.App.Seconds(1);
        Thread.Sleep(500); // the servers have read the looks, and hold back their answer
        Wear(closet, "To0005_F001");
        Assert.NotNull(view.App.Finish(closet.SaveAllAvatars(Never)));

        view.Servers.Command("well");
        Assert.True(view.App.Finish(late).Ok);
        // Gives the closet a few frames in which it could wrongly apply the late list.
        view.App.Frames(3);
        Assert.Contains(Worn(closet), part => part.StartsWith("To0005"));
    }

    [Fact]
    public void A_catalogue_that_arrives_during_a_save_does_not_restore_the_old_look()
    {
        using var view = Open(out var closet);
        Wear(closet, "To0005_F001");
        // Not finished yet: the catalogue has to be requested while the save is under way.
        var saving = closet.SaveAllAvatars(Never);
        view.Get<PartsMasterService>().LoadMasterData(force: false).Forget(); // as a guest's new item does
        Assert.NotNull(view.App.Finish(saving));
        Assert.Contains(Worn(closet), part => part.StartsWith("To0005"));
    }

    [Fact]
    public void Ending_a_fitting_of_hair_restores_the_users_own_hair_colour()
    {
        using var view = Open(out var closet);
        // Makes sure that the hair starts with its own mixed colour; otherwise the same check at
        // the end would prove nothing.
        Assert.Contains(Worn(closet), part => part.StartsWith("Ha0003") && part.Contains("#bcabf2"));
        closet.BackupAllAvatar();
        closet.CustomMode.Value = new ClosetCustomMode(ClosetMode.Gacha);
        var hair = Item(closet, "Ha0009_F001");
        closet.SelectAutoTryOnPartsSetList([new SimplePartsSetIdAndColor(hair.Id, "0001")]);
        closet.TakeOffBySamePartSetSelection(hair.Id);
        Assert.Contains(Worn(closet), part => part.StartsWith("Ha0003") && part.Contains("#bcabf2"));
    }

    [Fact]
    public void A_prize_reaches_the_closet_even_when_the_catalogue_cannot_be_updated()
    {
        using var view = Open(out var closet);
        view.Servers.Command("item 5332", view.Servers.Get<Users>().FindOrMake("anna"));
        // Makes the catalogue due for another download, which the next command lets fail. The
        // prize must still be marked as acquired in the catalogue already loaded.
        view.Get<PartsMasterService>().ResetDownloadSucceededTime(); // an hour has passed
        view.Servers.Command("fault avatar/master=500");
        Fetch(view);
        Assert.True(Item(closet, "Bo0006_F001").Acquired);
    }

    [Fact]
    public void Colours_that_were_only_tried_on_in_a_shop_are_not_offered_in_the_closet()
    {
        using var view = Open(out var closet);
        var wings = Item(closet, "AB0002_F001");
        closet.CustomMode.Value = new ClosetCustomMode(ClosetMode.AvatarShop);
        // Unlocks the second colour on a copy, as trying on does. The closet's own item must not
        // have it, neither at once through shared data nor after the cancel.
        wings.Clone().UpdateAvailableColors([0, 1]);
        closet.CancelFromGachaAndShopTryingOn();
        Assert.False(wings.IsAvailableColorIndex(1));
    }

    [Fact]
    public void An_item_is_new_from_its_arrival_until_it_is_tried_on()
    {
        using var view = Open(out var closet);
        Assert.Empty(closet.GetNewAcquiredPartsSets());
        var polo = Item(closet, "To0006_F001");
        // Records everything but the polo as tried on. Its twin for the other body is missing as
        // well, yet only the polo for the body in use is expected as new.
        view.Get<TriedOnRecord>().Create(closet.PartsSets.CurrentValue!.Select(set => set.Id).Except([polo.Id, Item(closet, "To0006_M001").Id]));
        Assert.Equal([polo], closet.GetNewAcquiredPartsSets());

        closet.SelectPartsSet(polo);
        // Drops the selection unsaved; having tried the item on is enough to make it no longer
        // new.
        closet.CancelWithoutSave(0);

        // A second record over the same preferences shows that the mark was stored and not just
        // held in memory.
        var nextStart = new TriedOnRecord(view.Get<Preference>(), view.Get<AppDataHolder>());
        nextStart.Load();
        Assert.True(nextStart.Exists && !nextStart.Lacks(polo.Id));
        Assert.Empty(closet.GetNewAcquiredPartsSets());
    }

    /// <summary>
    /// The caller must dispose of the view. Initialize comes before Fetch, so that the avatar
    /// service is ready when the looks arrive.
    /// </summary>
    private static TestView Open(out ClosetService closet)
    {
        var view = TestView.SignIn();
        closet = view.Get<ClosetService>();
        view.Get<UserAvatarService>().Initialize();
        Fetch(view);
        return view;
    }

    private static void Fetch(TestView view)
    {
        // The catalogue comes first because looks refer to its items. Checking Ok here stops a
        // test whose starting point is already wrong.
        view.App.Finish(view.Get<PartsMasterService>().WaitLoadMasterAsync(Never));
        Assert.True(view.App.Finish(view.Get<UserAvatarService>().FetchUserAvatarsAsync(Never)).Ok);
    }

    /// <summary>
    /// Takes the first code that begins with the text, so the body has to be part of it where an
    /// item exists for several. Throws while no catalogue is loaded.
    /// </summary>
    private static PartsSet Item(ClosetService closet, string code) => closet.PartsSets.CurrentValue!.First(set => set.CodeName.StartsWith(code));

    /// <summary>Does what a tap does: selects the item, then offers the first colour of its page.</summary>
    private static void Wear(ClosetService closet, string code)
    {
        var item = Item(closet, code);
        closet.SelectPartsSet(item);
        closet.SelectTexture(ColorUtil.FetchColors(item.CategoryEnum)[0], item.CategoryEnum, item.Id, isForceOverwrite: false);
    }

    /// <summary>
    /// Describes the parts on the stage as "name number colour height", split by spaces, which some
    /// tests rely on. Take(1) reads the current value and ends the subscription; sorting makes the
    /// order of the parts irrelevant.
    /// </summary>
    private static List<string> Worn(ClosetService closet)
    {
        AvatarPartsWithInfo look = default;
        closet.SelectedParts.Take(1).Subscribe(parts => look = parts);
        return [.. look.Parts!.Select(part => $"{part.Name} {part.Texture} {part.Color1} {part.Tall}").Order()];
    }
}
