/*
 * Fills the debug menu's second page with entries for room furniture, avatars in worlds and the
 * running world or room. Each window method hands a title and entries to the shared second list,
 * and the entries do their work later, when pressed. Choices are written to a preference or to a
 * shared config object, while actions on a running world or room go through a holder whose object
 * may be null. Results come back to the user as messages on the menu.
 */
using Tesmira.Worlds;

namespace Tesmira.DevTools;

// Worlds and rooms.
public sealed partial class DebugView
{
    private void ShowRoomWindow()
    {
        ShowSecondButtonListWindow(
            "show_room_window",
            Inventory("room_complete_inventory_none", 0),
            Inventory("room_complete_inventory_without_ip", 1),
            Inventory("room_complete_inventory_full", 2),
            Entry("room_clear_placements", ClearPlacementsAsync, 1)
        );

        // The key names the entry and is also passed on, so the message after a press repeats the
        // entry's own text.
        DebugButtonListView.ButtonInfo Inventory(string key, int kind) => Entry(key, () => UseInventoryAsync(key, kind));
    }

    /// <param name="kind">0 is the user's own, 1 all that is published, 2 everything.</param>
    private async Task UseInventoryAsync(string key, int kind)
    {
        // The choice is stored and saved before the fetch, so it stays in place even when the
        // fetch below gives nothing.
        _preference.SetInt(PreferenceKey.DebugFurnitureInventory, kind);
        _preference.SyncSave();
        ShowInfoMessage(Text(key) + (kind == 1 ? Text("room_complete_without_developing") : ""));
        var furniture = Service<RoomFurnitureMasterService>();
        if (await furniture.FetchAsync(forceFetch: false, Lifetime) is null)
            return;
        // Kind 0 asks for the user's own inventory. Kind 1 passes false for both flags of the
        // complete inventory, kind 2 passes true for both.
        Succeeded(
            kind == 0
                ? await furniture.GetMyInventoryAsync(Lifetime)
                : await furniture.GetCompleteInventoryForDebugAsync(kind == 2, kind == 2, Lifetime)
        );
    }

    private async Task ClearPlacementsAsync()
    {
        if (
            Succeeded(
                await Service<RoomRepository>().UpdateMyPlacementsAsync(new RoomSave(RoomId: "", Placements: [], MediaId: 0), basis: null, Lifetime)
            )
        )
            Info("room_clear_placements");
    }

    private void ShowTolvaneWindow()
    {
        var config = Service<DebugTolvaneConfig>();
        // The lambdas read the count when pressed, not when the window opens, so presses add up:
        // 0, 10, 20.
        ShowSecondButtonListWindow(
            "show_tolvane_window",
            Entry("vrm_avatar", () => Load(WorldAvatarLoadMode.Vrm, "will_use_vrm_avatar")),
            Entry("original_avatar", () => Load(WorldAvatarLoadMode.Original, "will_use_normal_avatar")),
            Entry("auto_avatar", () => Load(WorldAvatarLoadMode.Auto, "will_use_normal_avatar_only_collab_guest")),
            EntryFor("add_s_avatar", 10, () => SetCount(config.ExtraAvatarCount.Value + 10)),
            EntryFor("minus_s_avatar", 10, () => SetCount(config.ExtraAvatarCount.Value - 10)),
            EntryFor("s_avatar", 50, () => SetCount(50)),
            EntryFor("s_avatar", 100, () => SetCount(100))
        );

        void Load(WorldAvatarLoadMode mode, string messageKey)
        {
            Info(messageKey);
            config.AvatarLoadMode.Value = mode;
        }

        void SetCount(int count)
        {
            // Negative counts become 0: from 5, the minus 10 entry gives -5 and stores 0. The
            // message shows the stored number, not the requested one.
            var allowed = Math.Max(0, count);
            config.ExtraAvatarCount.Value = allowed;
            Info("set_avatar_count_to", allowed);
        }
    }

    private void ShowWorldAndRoomDebugWindow() =>
        ShowSecondButtonListWindow(
            "show_world_and_room_window",
            Entry(
                "toggle_world_ui",
                () => With(Service<WorldDebugHolder>().WorldDebug, static world => world.SwitchEnabledWorldUI(), "switch_world_ui")
            ),
            Entry(
                "copy_showroom_json",
                () => With(Service<RoomDebugHolder>().RoomDebug, static room => room.CopyShowroomJson(), "copied_showroom_json"),
                1
            ),
            Entry("paste_showroom_json", PasteShowroomJson, 1)
        );

    private void PasteShowroomJson()
    {
        // This doesn't use With, because pasting has a failure of its own, reported by the false
        // return.
        var room = Service<RoomDebugHolder>().RoomDebug;
        if (room == null)
            Error("world_not_started");
        else if (room.PasteShowroomJson())
            Info("pasted_showroom_json");
        else
            Error("no_showroom_in_clipboard");
    }

    /// <summary>
    /// Callers read the holder inside the entry's lambda, so running is looked up at each press.
    /// The done message comes only after act has returned without throwing.
    /// </summary>
    private void With<T>(T? running, Action<T> act, string doneKey)
        where T : class
    {
        if (running is null)
        {
            Error("world_not_started");
            return;
        }
        act(running);
        Info(doneKey);
    }
}
