using System.IO.Enumeration;
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>The user's account at the local partner platform: signs them in for its help page, and says where their exported avatar is.</summary>
internal sealed class PartnerPlatform : HostHandler
{
    /// <summary>The view tells the user within this time that the avatar has arrived.</summary>
    private const float SecondsToMessage = 2;

    private static string Folder => Path.GetFullPath(Path.Combine(Host.Options.UserFolder, "exports"));

    public override void Install() =>
        On(
            "UserEvent",
            "Log",
            viewEvent =>
                viewEvent.Text("event") == "exporter_cluster_upload" && (int?)viewEvent.Param["eventParam"]?["result"] == 0
                    ? ShowSavedAsync()
                    : Task.CompletedTask
        );

    /// <summary>Says which file the avatar is once the user has closed the view's message, so that the two don't lie on each other.</summary>
    private async Task ShowSavedAsync()
    {
        await App.Frame.Until(static () => ScreenTouchBlock.IsAnyOpen, SecondsToMessage, Lifetime);
        await Interruption.WaitForTurnAsync(Lifetime);
        // With the token of somebody else's account, the file is in that user's folder.
        if (Directory.CreateDirectory(Folder).EnumerateFiles("*.vrm").MaxBy(static file => file.LastWriteTimeUtc) is { } file)
            Host.ShowSavedToast(Localizer.GetFormattedString(Label.HostExportSaved, file.Name), Folder);
    }

    /// <summary>Opens the page that shows the user's token. Without a browser, the user gets the ticket for it, which the platform takes, too.</summary>
    public async Task OpenHelpAsync()
    {
        try
        {
            var ticket = await SignInAsync(Host.PumloId, Lifetime);
            if (await Browser.TryOpenAsync(AddressFor(ticket)))
                return;
            Host.ShowToast("");
            App.Input.Clipboard = ticket;
            // ShowNotice would write it to the log.
            Host.Notices.Enqueue((Localizer.GetString(Label.HostExportToken), ticket));
        }
        catch (HttpRequestException error)
        {
            Host.ShowToast(error);
        }
    }

    /// <summary>Returns a ticket for one token of this account.</summary>
    private static Task<string> SignInAsync(string name, CancellationToken cancel) =>
        Host.Servers.PostAsync<string>("partner/accounts", new { name, folder = Folder }, cancel);

    /// <summary>Of the help page, which shows the token.</summary>
    private static string AddressFor(string ticket) => $"{WebPageUrl.ClusterUploadDetail}?language={Localizer.GetLanguageString()}&ticket={ticket}";

    /// <summary>Reads the token off the help page of an account, and types it.</summary>
    [Step("type-token")]
    private static async Task TypeTokenAsync(string account)
    {
        using var browser = new System.Net.Http.HttpClient();
        var page = await browser.GetStringAsync(AddressFor(await SignInAsync(account, default)));
        await AppDriver.TypeAsync(page.Split(["<code>", "</code>"], StringSplitOptions.None)[1]);
    }

    /// <summary>Waits for the notice at the end of an export, which takes longer than other steps.</summary>
    [Step("export-ends")]
    private static Task WaitForNotice(Journey journey) => journey.UntilAsync(() => AppDriver.FindVisible("OkButton"), 90);

    /// <summary>The user's export folder has this many files that match the pattern, such as "avatar*.vrm".</summary>
    [Step("exported")]
    private static void CountFiles(string files, float count)
    {
        string[] all = Directory.Exists(Folder) ? Directory.GetFiles(Folder) : [];
        if (all.Count(file => FileSystemName.MatchesSimpleExpression(files, Path.GetFileName(file))) != count)
            throw new InvalidOperationException($"{Folder} holds {string.Join(", ", all.Select(Path.GetFileName))}.");
    }
}
