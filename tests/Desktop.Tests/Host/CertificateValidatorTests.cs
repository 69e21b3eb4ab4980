/*
 * Builds a root and a server certificate in memory and checks that the validator accepts the pair
 * only if host name, dates and root all fit.
 */
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Tesmira.Desktop;

public class CertificateValidatorTests
{
    [Theory]
    [InlineData("live.example", 1, true, true)]
    [InlineData("other.example", 1, true, false)]
    [InlineData("live.example", -1, true, false)]
    [InlineData("live.example", 1, false, false)]
    public void A_certificate_must_be_for_the_name_valid_now_and_from_a_trusted_root(string host, int daysLeft, bool isRootTrusted, bool isTrusted)
    {
        var now = DateTimeOffset.UtcNow;
        var authority = new CertificateRequest("CN=Root", ECDsa.Create(), HashAlgorithmName.SHA256);
        // The root must be marked as an authority, or request.Create refuses it as issuer.
        authority.CertificateExtensions.Add(new X509BasicConstraintsExtension(true, false, 0, true));
        using var root = authority.CreateSelfSigned(now.AddDays(-9), now.AddDays(9));
        var request = new CertificateRequest("CN=Server", ECDsa.Create(), HashAlgorithmName.SHA256);
        var names = new SubjectAlternativeNameBuilder();
        names.AddDnsName("live.example");
        request.CertificateExtensions.Add(names.Build());
        // The dates must lie within those of the root. With daysLeft -1 the certificate ran from
        // five days ago until yesterday, so it is well formed but expired.
        using var server = request.Create(root, now.AddDays(-5), now.AddDays(daysLeft), [1]);

        var chain = $"{Convert.ToBase64String(server.RawData)},{Convert.ToBase64String(root.RawData)}";
        Assert.Equal(isTrusted, CertificateValidator.IsTrusted(chain, host, isRootTrusted ? root : null));
        // Without its first character the text is no longer valid Base64, which must give false
        // and not an exception.
        Assert.False(CertificateValidator.IsTrusted(chain[1..], host, root));
    }
}
