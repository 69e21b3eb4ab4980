namespace Tesmira.Desktop;

/// <summary>Keeps the name and the avatar that a new user has chosen, and leads on to the tutorial.</summary>
internal sealed class SignUp : HostHandler
{
    public override void Install() => On("SignUp", "UsernameUpdate", FinishAsync);

    private async Task FinishAsync(HostEvent heard)
    {
        try
        {
            await Host.CallAsUserAsync(
                "v1/streamer/sign_up",
                new { nickname = heard.Text("username"), preset = heard.Text("tutorialAvatarPresetId") },
                Lifetime
            );
        }
        catch (HttpRequestException error)
        {
            Host.Notify(Localizer.GetString(Label.SignUpNameNotSaved), error.Message);
            return;
        }
        await Host.RefreshProfileAsync();
        Host.Launch("Tutorial");
    }
}
