using System.Text.Json.Nodes;

namespace Tesmira.Desktop;

/// <summary>Lets the user allow or forbid the camera, and choose the host's or the view's face tracker. Tells the view what it may track.</summary>
internal sealed class TrackingSettings : HostScreen
{
    [Authored]
    private readonly Toggle _cameraRow;

    [Authored]
    private readonly Toggle _faceMeshRow;

    public override IEnumerable<FrontPageEntry> Entries => [new("Tracking", "Icons/faceid_fill", Label.HostTracking, Order: 80, Open)];

    public override void Install()
    {
        _cameraRow
            .Changed.Skip(1)
            .Subscribe(isOn =>
            {
                CameraQuestion.Allow(isOn);
                ShowCameraRow();
            })
            .AddTo(this);
        _faceMeshRow.Changed.Skip(1).Subscribe(ChooseFaceMesh).AddTo(this);

        // The view never runs its own tracker at the same time as the host's, so the camera is always available to it.
        On("Camera", "RequestAvailability", _ => Host.SendToView("Camera", "NotifyAvailability", new { front = true, back = true }));
    }

    public override void AddAppData(JsonObject appData)
    {
        appData["ExperimentalSettings"]!["MediaPipeFaceTracking"] = Host.Settings.MediaPipeFaceTracking;
        appData["RemoteConfig"]!["feature_flag_handtracking_startdate"] = "2000-01-01";
        appData["RemoteConfig"]!["feature_flag_handtracking_enddate"] = "9000-01-01";
    }

    private void ShowCameraRow() => _cameraRow.SetWithoutNotice(Host.Settings.MayUseCamera == true);

    private static void ChooseFaceMesh(bool isOn)
    {
        Host.ChangeSettings(settings => settings.MediaPipeFaceTracking = isOn);
        Host.SendStateUpdated();
    }

    private void Open()
    {
        ShowCameraRow();
        _faceMeshRow.SetWithoutNotice(Host.Settings.MediaPipeFaceTracking);
        Show();
    }
}
