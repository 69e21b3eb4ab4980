namespace Tesmira.Core;

public interface IUrlHandler
{
    /// <summary>Opens the address outside the view.</summary>
    void Open(string url);
}

public sealed class UrlHandler(INativeInterfaceOutput nativeInterfaceOutput) : IUrlHandler
{
    public void Open(string url) => nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeUrlOpenEvent(url));
}
