namespace Tesmira.DevTools;

// The user's avatar: its items, tracking, loading and VRM export.
public sealed partial class DebugView
{
    private const float LightWeightQuality = 0.4f;

    private static readonly float[] MeshQualities = [0.2f, 0.3f, 0.4f, 0.7f, 1];
    private static readonly TimeSpan DelayStep = TimeSpan.FromMilliseconds(100);

    private async Task AcquireAllItemsAsync(bool isAll)
    {
        if (await Service<UserAvatarService>().AcquireAllItemsForDebug(isAll))
            Info(isAll ? "added_all_avatars" : "added_published_avatars");
        else
            Error("no_avatars_added");
    }

    private void MediaPipeDebugViewToggle()
    {
        if (App.Scene.Get<AvatarTracker>()?.DebugWindow is { } window)
            window.Active = !window.Active;
        else
            Error("not_found_avatar_tracker");
    }

    private void ToggleHandTracking() => Toggle(Service<MediaPipeHolisticService>().ForceActivate, "current_hand_tracking_status_message");

    private void Toggle(ReactiveProperty<bool> setting, string messageKey)
    {
        setting.Value = !setting.Value;
        Info(messageKey, setting.Value);
    }

    private void ToggleAutoMotion()
    {
        if (App.Scene.Get<AvatarTracker>() is not { } tracker)
        {
            Error("not_found_avatar_tracker");
            return;
        }
        tracker.ToggleAutoMotion();
        Info(tracker.IsAutoMotionEnabled ? "switch_auto_motion" : "switch_face_tracking");
    }

    private void ShowTrackingMethod()
    {
        if (App.Scene.Get<AvatarTracker>() is { } tracker)
            Info("current_tracking_method_message", tracker.TrackingSystemName);
        else
            Error("not_found_avatar_tracker");
    }

    private async Task ShowDebugAvatarListUI()
    {
        var master = await Service<PartsMasterService>().WaitLoadMasterAsync(Lifetime);
        ShowPanel<DebugAvatarListUI>();
        Panel<DebugAvatarListUI>().SetUp(master.PartsSets, Equip);

        void Equip(IPartsSetIdAndColor item)
        {
            Service<ClosetService>().SelectPartsSetListWithColor([item]);
            Service<ClosetStatus>().IsPartsSetDirty.Value = true;
        }
    }

    private void ShowAvatarEmoteWindow() =>
        ShowSecondButtonListWindow(
            "show_avatar_emote_window",
            Entry("toggle_world_emote", () => Toggle(Service<AvatarEmoteConfig>().ForceEnableWorldEmote, "world_emote_s"))
        );

    private void ShowAvatarLoadConfigWindow()
    {
        var config = Service<AvatarLoadConfig>();
        ShowSecondButtonListWindow(
            "show_avatar_load_config_window",
            Entry("show_delay", () => ChangeDelay(TimeSpan.Zero)),
            EntryFor("delay_d_second", "+0.1", () => ChangeDelay(DelayStep)),
            EntryFor("delay_d_second", "-0.1", () => ChangeDelay(-DelayStep)),
            Entry("enable_fast_load", () => SetFastLoad(true)),
            Entry("disable_fast_load", () => SetFastLoad(false))
        );

        void ChangeDelay(TimeSpan step)
        {
            config.ReleaseDelay = TimeSpan.FromTicks(Math.Max(0, (config.ReleaseDelay + step).Ticks));
            Info("release_delay_d_second", config.ReleaseDelay.TotalSeconds);
        }

        void SetFastLoad(bool isFast)
        {
            config.DisableLoadDynamicCsvFromUploader = isFast;
            Info(isFast ? "loading_avatar_is_same_to_prod" : "restore_normal_avatar_load");
        }
    }

    private void ShowVrmWindow()
    {
        var config = Service<DebugVrmConfig>();
        var repository = Service<VrmAvatarRepository>();
        ShowSecondButtonListWindow(
            "show_vrm_window",
            [
                Entry("enable_vrm_cache", () => SetCache(true)),
                Entry("disable_vrm_cache", () => SetCache(false)),
                Entry("enable_force_use_vrm", () => Force(true), 1),
                Entry("disable_force_use_vrm", () => Force(false), 1),
                Entry("export_light_weight_vrm", ReductionVrmExport, 1),
                .. MeshQualities.Select(quality => EntryFor("quality_is_s", quality, () => SetQuality(quality)) with { DisplayCategoryIndex = 1 }),
            ]
        );

        void SetCache(bool isOn)
        {
            Info(isOn ? "enabled_vrm_cache" : "disabled_vrm_cache");
            config.EnableVrmCache = isOn;
            repository.ClearCache();
        }

        void Force(bool isOn)
        {
            config.ForceUseVrm = isOn;
            Info(isOn ? "enabled_force_use_vrm" : "disabled_force_use_vrm");
        }

        void SetQuality(float quality)
        {
            var option =
                quality < 1
                    ? new ReductionOption
                    {
                        MeshReductionQuality = quality,
                        AtlasTextureResolution = 256,
                        UseUnlitShader = true,
                    }
                    : new();
            repository.ExportOption.ReductionOption = option;
            repository.ClearCache();
            Info("set_vrm_mesh_quality_and_texture_size", quality, option.AtlasTextureResolution);
        }
    }

    /// <summary>Reduces a copy: the avatar on stage keeps its meshes.</summary>
    private async Task ReductionVrmExport()
    {
        if (!await Service<DialogFactory>().AskAsync(Text("do_you_export_light_weight_vrm"), Lifetime, Text("export"), Text("cancel")))
            return;
        if (AvatarModerator.FindMyAvatar()?.CharacterView is not { } avatar)
        {
            Error("not_found_target_avatar");
            return;
        }
        var option = ExportOption.ReductionLightweight;
        option.ReductionOption = option.ReductionOption with { MeshReductionQuality = LightWeightQuality };
        var path = Path.Combine(AppHost.Current.DataFolder, "tmp.vrm");
        await File.WriteAllBytesAsync(path, await Service<ExportService>().ExportVRMAsync(avatar.Transform, "tmp", option, Lifetime), Lifetime);
        Info("exported_avatar_in", path);
    }
}
