/*
 * Answers the certificate check of a TLS connection by asking the host, and keeps for each host
 * name the certificate accepted last. The callback from For compares with that first; otherwise
 * AskHost posts the question to the main thread and blocks its own thread until a reply, a stop or
 * the timeout. Rejections aren't kept, so the next attempt asks again.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Net.Security;
using System.Security.Cryptography.X509Certificates;

namespace Tesmira.Core;

/// <summary>Lets the host verify the certificates of servers, since it owns the trust store. A missing answer counts as a rejection.</summary>
internal sealed class HostCertificateCheck(INativeInterfaceOutput output, NativeEventInputBroadcaster input)
{
    private static readonly TimeSpan AnswerTimeout = TimeSpan.FromSeconds(3);
    /// <summary>
    /// Static, so that two checks listening to the same broadcaster don't take each other's
    /// replies.
    /// </summary>
    private static int _requests;
    private readonly ConcurrentDictionary<string, string> _accepted = [];

    /// <summary>Create the callback on the main thread, but call it on another: it blocks until the host's answer arrives there.</summary>
    public RemoteCertificateValidationCallback For(string hostName, CancellationToken stopped)
    {
        var frame = App.Frame;
        return (_, certificate, chain, _) =>
        {
            if (certificate is null)
                return false;
            var certificateText = ToBase64(certificate);
            if (_accepted.GetValueOrDefault(hostName) == certificateText)
                return true;
            // The server's own certificate goes first. Distinct drops its copy from the chain:
            // certificate A with chain A, B gives "A,B".
            var others = chain?.ChainElements.Select(static element => ToBase64(element.Certificate)) ?? [];
            if (!AskHost(frame, string.Join(',', others.Prepend(certificateText).Distinct()), hostName, stopped))
                return false;
            _accepted[hostName] = certificateText;
            return true;
        };
    }

    private static string ToBase64(X509Certificate certificate) => Convert.ToBase64String(certificate.GetRawCertData());

    private bool AskHost(Frame frame, string chain, string hostName, CancellationToken stopped)
    {
        var requestId = (Interlocked.Increment(ref _requests) - 1).ToString(CultureInfo.InvariantCulture);
        var answer = new TaskCompletionSource<bool>();
        // If the wait ends before the posted action runs, this is already disposed, and the
        // subscription assigned later ends at once.
        using var listening = new SingleAssignmentDisposable();
        using var atStop = stopped.Register(() => answer.TrySetResult(false));
        frame.Post(() =>
        {
            // Listens before it asks, so that a reply raised during SendEvent isn't missed.
            listening.Disposable = input
                .NativeEventInputX509CertificateVerifyResponse.Where(reply => requestId.Equals(reply.Param.GetValueOrDefault("requestId")))
                .Subscribe(reply => answer.TrySetResult(reply.Param.GetValueOrDefault("success") is true));
            output.SendEvent(NativeEventOutput.MakeCertificateVerifyEvent(requestId, chain, hostName));
        });
        return answer.Task.Wait(AnswerTimeout) && answer.Task.Result;
    }
}
