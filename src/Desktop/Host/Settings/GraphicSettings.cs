namespace Tesmira.Desktop;

/// <summary>Keeps the quality and frame rate that the user chose in the view.</summary>
internal sealed class GraphicSettings : HostHandler
{
    public override void Install() => On("GraphicSettings", "Edit", Save);

    private static void Save(HostEvent viewEvent)
    {
        Host.ChangeSettings(settings =>
        {
            settings.GraphicQuality = (GraphicQuality)viewEvent.Number("graphicQuality");
            settings.TargetFrameRate = (TargetFrameRate)viewEvent.Number("targetFrameRate");
        });
        Host.SendStateUpdated();
    }
}
