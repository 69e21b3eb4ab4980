namespace Tesmira.Core;

public sealed class UrlHandler(INativeInterfaceOutput nativeInterfaceOutput)
{
    /// <summary>Lets the host open the URL outside this view.</summary>
    public void Open(string url) => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUrlOpenEvent(url));
}
