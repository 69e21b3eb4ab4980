using Tesmira.Worlds;

namespace Tesmira.DevTools;

// Worlds and rooms.
public sealed partial class DebugView
{
    private void ShowTolvaneWindow()
    {
        var config = Service<DebugTolvaneConfig>();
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

        void SetCount(int count) => Info("set_avatar_count_to", config.ExtraAvatarCount.Value = Math.Max(0, count));
    }

    private void ShowWorldAndRoomDebugWindow() =>
        ShowSecondButtonListWindow(
            "show_world_and_room_window",
            Entry(
                "toggle_world_ui",
                () => With(Service<WorldDebugHolder>().WorldDebug, static world => world.SwitchEnabledWorldUI(), "switch_world_ui")
            )
        );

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
