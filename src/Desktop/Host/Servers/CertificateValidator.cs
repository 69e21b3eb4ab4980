using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Tesmira.Desktop;

/// <summary>Tells the view whether a server's certificate is to be trusted: valid now, for that name, and from a root that the system trusts.</summary>
internal sealed class CertificateValidator : HostHandler
{
    private const string ServerAuthentication = "1.3.6.1.5.5.7.3.1";

    /// <param name="chain">In Base64, separated by commas, the server's own first.</param>
    /// <param name="root">Is trusted in place of the system's roots.</param>
    public static bool IsTrusted(string chain, string hostName, X509Certificate2? root = null)
    {
        try
        {
            X509Certificate2[] certificates =
            [
                .. chain.Split(',').Select(static text => X509CertificateLoader.LoadCertificate(Convert.FromBase64String(text))),
            ];
            using var builder = new X509Chain();
            var policy = builder.ChainPolicy;
            // The view waits only three seconds for the answer, so this makes no network requests.
            policy.RevocationMode = X509RevocationMode.NoCheck;
            policy.DisableCertificateDownloads = true;
            policy.ApplicationPolicy.Add(new Oid(ServerAuthentication));
            policy.ExtraStore.AddRange(certificates[1..]);
            if (root is not null)
            {
                policy.TrustMode = X509ChainTrustMode.CustomRootTrust;
                policy.CustomTrustStore.Add(root);
            }
            return builder.Build(certificates[0]) && certificates[0].MatchesHostname(hostName, allowCommonName: false);
        }
        catch (Exception error) when (error is CryptographicException or FormatException or ArgumentException)
        {
            return false;
        }
    }

    public override void Install() => On("Security", "RequestX509Verify", AnswerAsync);

    private static async Task AnswerAsync(HostEvent viewEvent)
    {
        var chain = viewEvent.Text("certificateChain");
        var hostName = viewEvent.Text("hostName");
        var success = await Task.Run(() => IsTrusted(chain, hostName));
        Host.SendToView("Security", "ResponseX509Verify", new { requestId = viewEvent.Text("requestId"), success });
    }
}
