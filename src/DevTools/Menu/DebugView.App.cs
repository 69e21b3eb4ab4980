namespace Tesmira.DevTools;

// The app as a whole: its data, preferences, caches and overlays.
public sealed partial class DebugView
{
    private const string UnknownValue = "UNKNOWN_VALUE";
    private const int FullAmplitude = 255;

    private static void ForceGC()
    {
        GC.Collect();
        // The second collection frees what the finalizers have released.
        GC.WaitForPendingFinalizers();
        GC.Collect();
    }

    private void CloseVantor() =>
        Service<NativeEventInputBroadcaster>()
            .ReceiveEventInput(new() { EventName = NativeEventInput.Name.VantorView, EventAction = NativeEventInput.Action.RequestClose });

    private void ToggleOverlay<T>(string preferenceKey)
        where T : Component
    {
        var overlay = Panel<T>().Owner;
        overlay.Active = !overlay.Active;
        _preference.SetBool(preferenceKey, overlay.Active);
        _preference.SyncSave();
    }

    private void ToggleStored(string preferenceKey, string messageKey)
    {
        var isOn = !_preference.GetBool(preferenceKey);
        _preference.SetBool(preferenceKey, isOn);
        _preference.SyncSave();
        Info(messageKey, isOn ? "On" : "Off");
    }

    private void TogglePerformanceCheckUIWindow(PerformanceCheckUI.ViewState size)
    {
        var state = _preference.GetInt(PreferenceKey.DebugPerformanceCheckUIViewState) == 0 ? size : PerformanceCheckUI.ViewState.Hide;
        Panel<PerformanceCheckUI>().ChangeViewState(state);
        _preference.SetInt(PreferenceKey.DebugPerformanceCheckUIViewState, (int)state);
        _preference.SyncSave();
    }

    private void VibrationWindow()
    {
        var device = Service<IDeviceUtil>();
        ShowSecondButtonListWindow(
            "vibration_window_title",
            EntryFor("seconds_vibration", 20, () => device.Vibrate(20_000, FullAmplitude)),
            Entry("one_shot_vibration", () => device.Vibrate(300, FullAmplitude)),
            Entry("stop_vibration", device.StopVibrate)
        );
    }

    private async Task AppDataShow()
    {
        var appData = _appDataHolder.ToString();
        (await Service<DialogFactory>().MakeNoticeDialogAsync(Lifetime)).ShowDialog(Text("show_app_data"), appData);
        App.Input.Clipboard = appData;
        Service<IDeviceUtil>().ShowToast(Text("copied_info_to_clipboard"), ToastStyle.blue);
    }

    private async Task ClearCache()
    {
        Info("deleting_cache");
        var response = await Service<AssetRepository>().ClearCacheAsync(null, CancellationToken.None);
        Service<NetworkImageFileCacheService>().ClearCache();
        Service<NetworkImageCacheService>().ClearCache();
        try
        {
            // With a new list, bundles are downloaded again when they are used.
            await App.Bundles.UpdateListAsync();
        }
        catch (AssetLoadException error)
        {
            ActiveButtonListView.ShowErrorMessage(error.Message);
            return;
        }
        if (Succeeded(response))
            Info("deleted_cache");
    }

    private void ShowPreferenceWindow() =>
        ShowSecondButtonListWindow("preference", Entry("show_current_value", ShowPreferencesAsync), Entry("reset", ResetPreferences));

    private async Task ShowPreferencesAsync()
    {
        var lines = typeof(PreferenceKey).GetFields().Select(static field => (string)field.GetValue(null)!).Select(LineOf);
        var text = $"{Text("include_only_value_defined_in_preference_key")}\n\n{string.Concat(lines)}";
        (await Service<DialogFactory>().MakeNoticeDialogAsync(Lifetime)).ShowDialog(Text("preference"), _appDataHolder.MaskSecrets(text));

        string LineOf(string key) =>
            _preference.GetString(key, UnknownValue) is not UnknownValue and var value ? $"{key}={value}\n"
            : _preference.GetInt(key, int.MinValue) is not int.MinValue and var number ? $"{key}={number}\n"
            : "";
    }

    private void ResetPreferences()
    {
        _preference.DeleteAll();
        _preference.SyncSave();
        Info("reset_preference");
    }

    private void CopySessionToken()
    {
        App.Input.Clipboard = $"pumloId:{_appDataHolder.PumloId}\nSessionToken:{_appDataHolder.SessionToken}\n";
        Info("copied_pumlo_id_and_session_token");
    }
}
