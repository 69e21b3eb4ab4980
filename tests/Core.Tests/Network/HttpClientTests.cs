/*
 * Tests the HTTP client against a local server: JSON and binary answers, failures and cancelling.
 * Failures come back as an error inside the response, and only a cancelled call throws. Plain is a
 * bare client, while MakeClient adds the factory that reads the server's own error code from the
 * body.
 */
using Google.Protobuf;

namespace Tesmira.Core;

public class HttpClientTests
{
    private sealed record Person(string NickName, int Likes);

    private static IHttpClient Plain => new HttpClient();

    private static IHttpClient MakeClient()
    {
        var client = new HttpClient();
        client.SetErrorFactory(ErrorHandler.ReadServerError);
        return client;
    }

    /// <summary>
    /// A body that cannot be read gives 7001, and a readable error gives the code from its payload.
    /// Status 413 gives 8101 whatever the body says. The HTTP status is kept for failed requests,
    /// but is 0 when a 200 has an unreadable body. Numbers may come as strings, as the "3" does.
    /// </summary>
    [Theory]
    [InlineData(200, """{"nickName":"Anna","likes":"3"}""", 0, 0)]
    [InlineData(200, "abc", 7001, 0)]
    [InlineData(500, """{"ok":false,"payload":{"errorCode":839122945,"message":"gone"}}""", 839122945, 500)]
    [InlineData(500, "<html>", 7001, 500)]
    [InlineData(404, "", 7001, 404)]
    [InlineData(413, """{"payload":{"errorCode":1}}""", 8101, 413)]
    public void Every_answer_becomes_a_value(int status, string body, uint code, int httpStatus)
    {
        using var app = TestApp.Start();
        using var server = new TinyServer(context => TinyServer.Answer(context, status, body));

        var response = app.Finish(MakeClient().GetAsync<Person>(server.Address));

        Assert.Equal((code == 0, code, httpStatus), (response.Ok, response.Error.Code, response.Error.HttpStatusCode));
        if (response.Ok)
            Assert.Equal(new Person("Anna", 3), response.Result);
    }

    /// <summary>
    /// A port where nobody listens, a file address and a relative address all end in the same
    /// error.
    /// </summary>
    [Theory]
    [InlineData("http://127.0.0.1:1/")]
    [InlineData("file:///etc/hostname")]
    [InlineData("icon.png")]
    public void An_address_without_a_server_is_a_network_error(string address)
    {
        using var app = TestApp.Start();
        Assert.Equal(8001u, app.Finish(Plain.GetBinaryAsync(address)).Error.Code);
    }

    [Fact]
    public void Binary_messages_are_read_and_may_be_empty()
    {
        using var app = TestApp.Start();
        var master = new Api.AvatarMasterResponse { Parts = { new Api.Part { Id = 7 } } };
        // One answer for each call below. No bytes at all are a valid message whose fields have
        // their defaults, while a lone 0xFF is the start of a number that breaks off.
        var answers = new Queue<byte[]>([master.ToByteArray(), [], [0xFF]]);
        // The charset behind the media type must not keep the answer from being read as a message.
        using var server = new TinyServer(context => TinyServer.Answer(context, 200, answers.Dequeue(), "application/x-protobuf; charset=utf-8"));
        APIResponse<Api.AvatarMasterResponse> Ask() => app.Finish(Plain.GetProtobufAsync<Api.AvatarMasterResponse>(server.Address));

        Assert.Equal(7ul, Ask().Result.Parts[0].Id);
        Assert.Empty(Ask().Result.Parts);
        Assert.Equal(7001u, Ask().Error.Code);
        Assert.Equal("application/x-protobuf", server.Requests[0].Request.Headers["Accept"]);
    }

    [Fact]
    public void A_cancelled_call_throws()
    {
        using var app = TestApp.Start();
        // This server does not answer, so the call can only end by being cancelled.
        using var server = new TinyServer(_ => { });
        using var cancel = new CancellationTokenSource();
        var call = Plain.GetBinaryAsync(server.Address, cancellationToken: cancel.Token);
        // Gives the request a few frames to get on its way before it is cancelled.
        app.Frames(3);
        cancel.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => app.Finish(call));
    }

    /// <summary>
    /// The last digits alone do not decide: 0x80120036 asks for the same action as 0x80000036, but
    /// 0x71010039 asks for none although 0x71000039 does.
    /// </summary>
    [Theory]
    [InlineData(0x80000036, ActionType.Maintenance)]
    [InlineData(0x80120036, ActionType.Maintenance)]
    [InlineData(0x70000037, ActionType.ForceUpdate)]
    [InlineData(0x70000038, ActionType.ForceAssetUpdate)]
    [InlineData(0x51010033, ActionType.CloseByNoSession)]
    [InlineData(0x71000039, ActionType.RequireApproveAgreement)]
    [InlineData(0x71010039, ActionType.None)]
    public void Some_error_codes_require_an_action_of_the_program(uint code, ActionType action)
    {
        using var app = TestApp.Start();
        var error = ErrorHandler.MakePumloError(new ServerErrorResponse { Payload = new ServerErrorPayload { ErrorCode = code } });
        Assert.Equal(action, error.ActionType);
    }
}
