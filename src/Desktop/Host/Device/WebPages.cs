/*
 * Sends addresses from the view to the browser, except that a "WebView" request for the upload
 * help goes to PartnerPlatform, which opens that page itself.
 */
namespace Tesmira.Desktop;

/// <summary>Web pages open in the user's browser.</summary>
internal sealed class WebPages : HostHandler
{
    public override void Install()
    {
        On("Url", "Open", static viewEvent => Browser.Open(viewEvent.Text("url")));
        On("WebView", "Open", static viewEvent => OpenPage(viewEvent.Text("url")));
    }

    private static void OpenPage(string address)
    {
        if (address == WebPageUrl.ClusterUploadDetail)
            Host.Get<PartnerPlatform>().OpenHelpAsync().Forget();
        else
            Browser.Open(address);
    }
}
