namespace Tesmira.Core;

public sealed class UrlHandler(INativeInterfaceOutput nativeInterfaceOutput)
{
    /// <summary>Opens the address outside the view.</summary>
    public void Open(string url) => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUrlOpenEvent(url));
}
