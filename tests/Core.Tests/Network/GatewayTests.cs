/*
 * Tests the calls to the gateway with a signed-in user: where the session is sent, what an error
 * reveals, redirects, uploads and the handling of errors. SignedIn builds the user's data with the
 * gateway's address in it, and Gateway puts a server object on top. Small local servers play the
 * gateway and a stranger, and note the requests that the tests then inspect.
 */
using System.Text.Json;

namespace Tesmira.Core;

public class GatewayTests
{
    /// <summary>
    /// The adapter is handed out because the header, the hints and the server must read the same
    /// one that was given to the data holder.
    /// </summary>
    internal static AppDataHolder SignedIn(string gateway, out ConfigurationAdapter configuration)
    {
        configuration = new ConfigurationAdapter();
        var document = new
        {
            Session = new
            {
                pumloId = "anna",
                SessionToken = "secret-token",
                SessionId = "secret-id",
            },
            Configuration = new { IsDebug = true, DebugAppGatewayServerUrl = gateway },
        };
        // Both secrets begin with "secret", so one search for that word finds either of them in a
        // hint.
        return new AppDataHolder(new TestHostData(document), configuration);
    }

    /// <summary>
    /// The address becomes the debug gateway of the configuration. Requests that go anywhere else
    /// must not carry the session.
    /// </summary>
    internal static AppGatewayServer Gateway(string address, ErrorHandler? errors = null)
    {
        var holder = SignedIn(address, out var configuration);
        var client = new HttpClientWithErrorHint(new HttpClient(), new ErrorHintHelper(configuration));
        return new AppGatewayServer(new Header(new TimeHelper(), holder, configuration), errors ?? new ErrorHandler(), client, configuration);
    }

    [Fact]
    public void The_session_goes_to_the_gateway_only_and_never_into_a_hint()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => TinyServer.Answer(context, 500, ""));
        using var stranger = new TinyServer(context => TinyServer.Answer(context, 200, "{}"));
        var gateway = Gateway(server.Address + "gateway/");

        var failure = app.Finish(gateway.RequestServerAsync<string>(gateway.MakeAppGatewayRequestUri("/api/v1/x")));
        app.Finish(gateway.RequestServerAsync<string>(new Uri(stranger.Address + "upload")));

        Assert.Equal("Bearer secret-token", server.Requests[0].Request.Headers["Authorization"]);
        // The path of the gateway's address is kept, and the slashes where both parts meet become
        // one.
        Assert.Equal("/gateway/api/v1/x", server.Requests[0].Request.Url!.AbsolutePath);
        Assert.Null(stranger.Requests[0].Request.Headers["Authorization"]);
        Assert.Null(stranger.Requests[0].Request.Headers["X-PUMLO-SID"]);
        var debugText = ErrorHintHelper.FormatErrorForDebug(failure.Error);
        Assert.Contains("/gateway/api/v1/x", debugText);
        // The hint also names the method that made the call, which here is this test.
        Assert.Contains(nameof(The_session_goes_to_the_gateway_only_and_never_into_a_hint), debugText);
        Assert.DoesNotContain("secret", debugText);
    }

    [Fact]
    public void An_error_without_a_handler_is_cancelled_and_one_with_a_handler_waits_for_it()
    {
        using var app = TestApp.Start();
        var handler = new ErrorHandler();
        // Nobody has subscribed yet, so the entry has to resolve itself, or this wait would not
        // end.
        Assert.Equal(ErrorHandleResult.Cancel, app.Finish(handler.ThrowError(default(PumloError)).WaitAsync(default)));

        using var taker = handler.OnErrorHandleEntry.Subscribe(entry => entry.Resolve(ErrorHandleResult.FatalError));
        Assert.Equal(ErrorHandleResult.FatalError, app.Finish(handler.ThrowError(default(PumloError)).WaitAsync(default)));
        // A success needs no decision: the result is not the FatalError that the subscriber above
        // would have given.
        Assert.Equal(ErrorHandleResult.CanRecover, app.Finish(handler.ThrowError(APIResponse.Success).WaitAsync(default)));
    }

    [Fact]
    public void A_redirect_keeps_the_session_on_the_gateway_and_drops_it_elsewhere()
    {
        using var app = TestApp.Start();
        using var stranger = new TinyServer(context => TinyServer.Answer(context, 200, "there"));
        // The gateway redirects twice: from "/old" to "/new" on itself with 307, then from there
        // to the stranger with 302.
        using var server = new TinyServer(context =>
        {
            var isFirst = context.Request.Url!.AbsolutePath == "/old";
            context.Response.RedirectLocation = isFirst ? "/new" : stranger.Address;
            TinyServer.Answer(context, isFirst ? 307 : 302, "");
        });
        var gateway = Gateway(server.Address);

        var response = app.Finish(gateway.RequestServerWithTypeAsync<int, string>(7, gateway.MakeAppGatewayRequestUri("old")));

        Assert.Equal("there", response.Result);
        // A 307 keeps the method and the body, so the 7 arrives again at "/new", together with the
        // token.
        Assert.Equal(("7", "Bearer secret-token"), (server.Requests[1].Body, server.Requests[1].Request.Headers["Authorization"]));
        // After a 302 the call goes on as a GET. The token is left behind because the host is
        // another one.
        Assert.Equal(("GET", null), (stranger.Requests[0].Request.HttpMethod, stranger.Requests[0].Request.Headers["Authorization"]));
    }

    [Fact]
    public void A_form_tells_how_much_of_it_is_sent()
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => TinyServer.Answer(context, 200, ""));
        var gateway = Gateway(server.Address);
        var shares = new List<float>();
        var form = new MultipartFormDataContent { { new StringContent(new string('a', 100_000)), "file", "a.txt" } };

        app.Finish(gateway.RequestServerWithFormAsync<string>(form, server.Address, new ImmediateProgress<float>(shares.Add)));
        app.Frames();

        // A first share below one half shows that progress is reported on the way and not just
        // once at the end. The last report must be exactly 1.
        Assert.Equal((true, 1), (shares[0] < 0.5f, shares[^1]));
        Assert.StartsWith("multipart/form-data; boundary=", server.Requests[0].Request.ContentType);
    }

    /// <summary>
    /// An empty, a relative and a file address must all come back as an error in the response. An
    /// exception would surface in app.Finish and fail the test.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("upload/7")]
    [InlineData("file:///etc/hosts")]
    public void An_upload_to_an_invalid_address_fails_like_any_call(string url)
    {
        using var app = TestApp.Start();
        var form = new MultipartFormDataContent { { new StringContent("a"), "file", "a.txt" } };

        var response = app.Finish(Gateway("http://localhost/").RequestServerWithFormAsync<string>(form, url));

        Assert.Equal(ClientErrorCode.NetworkError, response.Error.Code);
    }
}
