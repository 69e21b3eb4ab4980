using System.Text.Json;

namespace Tesmira.Desktop;

/// <summary>Hands events to the host in the form in which a phone's host receives them.</summary>
internal sealed class DesktopNativeInterfaceOutput : INativeInterfaceOutput
{
    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput) => Send(nativeInterfaceOutput, "{}");

    public void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param) => Send(nativeInterfaceOutput, JsonSerializer.Serialize(param));

    public void SendTexture(TextureEventOutput output) =>
        SendEvent(NativeInterfaceOutput.nativeEvent, output.AsNativeEventCompatibleParameter(HostApp.Current.PictureFolder));

    private static void Send(NativeInterfaceOutput kind, string json) => HostApp.Current.ReceiveFromView(kind.ToString(), json);
}
