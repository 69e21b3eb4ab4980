using System.Net;
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Sends a new user's name and avatar to the servers, while Home already greets the user.</summary>
internal sealed class SignUp : HostHandler
{
    private const float SecondsBetweenTries = 5;

    public override void Install() => On("SignUp", "UsernameUpdate", FinishAsync);

    /// <summary>Retries until the servers accept or refuse the name, so that it isn't lost.</summary>
    private async Task FinishAsync(HostEvent heard)
    {
        var isTold = false;
        var error = await TrySaveAsync(heard);
        while (error is { StatusCode: null or >= HttpStatusCode.InternalServerError })
        {
            if (!isTold)
                Host.Notify(HostApp.ReasonOf(error), error.Message);
            isTold = true;
            await App.Frame.Delay(SecondsBetweenTries, Lifetime);
            error = await TrySaveAsync(heard);
        }
        if (error is not null)
            Host.Notify(Localizer.GetString(Label.SignUpNameNotSaved), error.Message);
        await Host.RefreshProfileAsync();
    }

    private async Task<HttpRequestException?> TrySaveAsync(HostEvent heard)
    {
        try
        {
            await Host.CallAsUserAsync(
                "v1/streamer/sign_up",
                new { nickname = heard.Text("username"), preset = heard.Text("tutorialAvatarPresetId") },
                Lifetime
            );
            return null;
        }
        catch (HttpRequestException error)
        {
            return error;
        }
    }
}
