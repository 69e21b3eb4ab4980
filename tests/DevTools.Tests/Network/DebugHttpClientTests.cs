/*
 * Checks how a settings file changes the calls of DebugHttpClient. Call writes the settings, makes
 * a client that wraps a real one, and sends a request to an address that cannot be reached. So a
 * result of 8001 shows that the call went through to the network, and anything else was decided by
 * the settings.
 */
namespace Tesmira.DevTools;

public sealed class DebugHttpClientTests
{
    /// <summary>No web address: a call that goes through fails at once, as a network error.</summary>
    private const string Url = "nowhere/api/avatar";
    /// <summary>
    /// The first entry that fits answers. The null is passed over, "other" is not in the address,
    /// "avatar" is and gives 7; the empty url would fit too, but comes too late to give 8.
    /// </summary>
    private const string Canned =
        """ "interceptorList": [null, { "url": "other" }, { "url": "avatar", "json": "[7]" }, { "url": "", "json": "[8]" }] """;

    /// <summary>
    /// Without "enabled", or with a file cut off in the middle, the settings have no effect.
    /// "/API/" does not match "/api/", so targets are compared by case. A forced error goes before
    /// a canned reply, and a reply that is no JSON ends as 7001.
    /// </summary>
    [Theory]
    [InlineData($$"""{ "enabled": true, {{Canned}} }""", "7")]
    [InlineData($$"""{ {{Canned}} }""", "8001")]
    [InlineData($$"""{ "enabled": true, "targetUrlList": ["/API/"], {{Canned}} }""", "8001")]
    [InlineData($$"""{ "enabled": true, "ignoreUrlList": ["/api/"], {{Canned}} }""", "8001")]
    [InlineData($$"""{ "enabled": true, "errorRatio": 1, "actionType": "ForceAssetUpdate", {{Canned}} }""", "FORCE_ASSET_UPDATE 70000038")]
    [InlineData("""{ "enabled": true, "interceptorList": [{ "json": "words" }] }""", "7001")]
    [InlineData("""{ "enabled": tr""", "8001")]
    public void The_settings_file_decides_how_a_call_ends(string settings, string expected)
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var response = app.Finish(Call(settings));
        var error = response.Error;
        // A success shows the first number of the array, a server error its message and
        // hexadecimal code, and other errors their code alone.
        Assert.Equal(
            expected,
            response.Ok ? $"{response.Result[0]}"
                : error.IsServerError ? $"{error.Message} {error.Code:X}"
                : $"{error.Code}"
        );
    }

    [Fact]
    public void The_delay_comes_before_the_answer()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        var call = Call($$"""{ "enabled": true, "delaySeconds": 1.5, {{Canned}} }""");
        // The delay is 1.5 seconds: after 1.4 the call must be open, and after 1.6 it must be
        // done.
        app.Seconds(1.4f);
        Assert.False(call.IsCompleted);
        app.Seconds(0.2f);
        Assert.True(call.IsCompleted);
    }

    [Fact]
    public void A_canned_reply_cannot_answer_a_download()
    {
        using var app = TestApp.Start(AppSetup.MakeOptions());
        // This reader takes the raw body rather than JSON, which a canned reply cannot serve, so
        // the call ends in an error.
        var result = app.Finish(Call($$"""{ "enabled": true, {{Canned}} }""", static response => response.Body));
        Assert.Equal(ClientErrorCode.JsonParseError, result.Error.Code);
    }

    private static Task<APIResponse<int[]>> Call(string settings) => Call(settings, static response => response.ReadJson<int[]>());

    private static Task<APIResponse<T>> Call<T>(string settings, Func<HttpResponse, T> read)
    {
        var file = new DebugHttpClientConfigFile();
        Directory.CreateDirectory(Path.GetDirectoryName(file.Path)!);
        // The file must be written before the client is made and used, since it decides what
        // happens to the request.
        File.WriteAllText(file.Path, settings);
        var request = new HttpRequest(System.Net.Http.HttpMethod.Get, Url);
        return new DebugHttpClient(new Core.HttpClient(), file).RequestAsync(request, read, null, default);
    }
}
