using System.Net;
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>Sends a new user's name and avatar to the servers, while Home already greets the user.</summary>
internal sealed class SignUp : HostHandler
{
    private const float SecondsBetweenTries = 5;

    public override void Install() => On("SignUp", "UsernameUpdate", FinishAsync);

    /// <summary>Retries until the servers accept or refuse the name, so that it isn't lost.</summary>
    private async Task FinishAsync(HostEvent viewEvent)
    {
        var hasShownNotice = false;
        var error = await TrySaveAsync(viewEvent);
        while (error is { StatusCode: null or >= HttpStatusCode.InternalServerError })
        {
            if (!hasShownNotice)
                Host.ShowNotice(HostApp.ReasonOf(error), error.Message);
            hasShownNotice = true;
            await App.Frame.Delay(SecondsBetweenTries, Lifetime);
            error = await TrySaveAsync(viewEvent);
        }
        if (error is not null)
            Host.ShowNotice(Localizer.GetString(Label.SignUpNameNotSaved), error.Message);
        await Host.RefreshProfileAsync();
    }

    private async Task<HttpRequestException?> TrySaveAsync(HostEvent viewEvent)
    {
        try
        {
            await Host.CallAsUserAsync(
                "v1/streamer/sign_up",
                new { nickname = viewEvent.Text("username"), preset = viewEvent.Text("tutorialAvatarPresetId") },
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
