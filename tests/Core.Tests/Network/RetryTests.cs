namespace Tesmira.Core;

public class RetryTests
{
    /// <summary>Notes what users see ("!") and what is only logged ("."), and lets the user go on.</summary>
    private sealed class Notes : IErrorHandler
    {
        public string Seen { get; private set; } = "";

        public ErrorHandleEntry ThrowError(PumloError error)
        {
            Seen += "!";
            var entry = new ErrorHandleEntry(error);
            entry.Resolve(ErrorHandleResult.CanRecover);
            return entry;
        }

        public void LogError(PumloError error) => Seen += ".";
    }

    /// <param name="answers">Of the server: C is no connection, S a refusal, F a fault of its own, M nothing there, K is well.</param>
    /// <param name="limit">Failures that nobody sees; -1 shows none, and null shows all and waits for the user only.</param>
    /// <param name="giveUp">After the first that is seen.</param>
    /// <param name="seen">By the error handler.</param>
    /// <param name="isOk">The answer that the caller gets.</param>
    [Theory]
    [InlineData("CCK", null, false, "!!", true)]
    [InlineData("S", null, false, "!", false)]
    [InlineData("F", null, false, "!", false)]
    [InlineData("CCFFCK", -1, false, ".....", true)]
    [InlineData("CS", -1, false, "..", false)]
    [InlineData("MMM", -1, false, "...", false)]
    [InlineData("CCCCCK", 2, false, "..!.!", true)]
    [InlineData("CC", 1, true, ".!", false)]
    [InlineData("CS", 9, false, ".!", false)]
    public void Calls_are_repeated_until_they_succeed_or_a_server_refuses(string answers, int? limit, bool giveUp, string seen, bool isOk)
    {
        using var app = TestApp.Start();
        var notes = new Notes();
        var calls = 0;
        Task<APIResponse<int>> Call(CancellationToken cancel) =>
            Task.FromResult(
                answers[calls++] switch
                {
                    'K' => new APIResponse<int>(7),
                    'S' => new APIResponse<int>(new PumloError { Type = ErrorType.Server, HttpStatusCode = 400 }),
                    'F' => new APIResponse<int>(new PumloError { Type = ErrorType.Server, HttpStatusCode = 500 }),
                    'M' => new APIResponse<int>(new PumloError { Type = ErrorType.Client, HttpStatusCode = 404 }),
                    _ => new APIResponse<int>(new PumloError { Type = ErrorType.Client }),
                }
            );

        var response = app.Finish(
            limit is { } most ? NetworkUtil.SilentRetryAsync(Call, most, giveUp, notes, default) : NetworkUtil.RetryAsync(Call, notes, default),
            withinSeconds: 60
        );

        Assert.Equal((isOk, seen, answers.Length), (response.Ok, notes.Seen, calls));
    }
}
