namespace Tesmira.Desktop;

/// <summary>Keeps the quality and frame rate that the user chose in the view.</summary>
internal sealed class GraphicSettings : HostHandler
{
    public override void Install() => On("GraphicSettings", "Edit", Keep);

    private static void Keep(HostEvent heard)
    {
        Host.Keep(settings =>
        {
            settings.GraphicQuality = (GraphicQuality)heard.Number("graphicQuality");
            settings.TargetFrameRate = (TargetFrameRate)heard.Number("targetFrameRate");
        });
        Host.TellStateUpdated();
    }
}
