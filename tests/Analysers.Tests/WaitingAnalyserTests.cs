/*
 * Checks that WaitingAnalyser reports WAIT001 for a response that is awaited or forgotten but not
 * read, and WAIT002 for a subscription with Drop or Sequential.
 */
using Analysers;

public class WaitingAnalyserTests
{
    /// <summary>
    /// The text stops inside RunAsync; the test adds its statement and the two closing braces. The
    /// empty last line puts the statement on a line of its own.
    /// </summary>
    private const string Around = """
        using System.Threading.Tasks;
        struct APIResponse { public bool Ok; }
        struct APIResponse<T> { }
        enum AwaitOperation { Drop, Sequential, Switch }
        static class Tasks { public static void Forget(this Task task) { } }
        static class NetworkUtil { public static Task<APIResponse> RetryAsync() => Task.FromResult(new APIResponse()); }
        class Feature
        {
            Task<APIResponse> SaveAsync() => Task.FromResult(new APIResponse());
            Task<APIResponse<int>> ReadAsync() => Task.FromResult(new APIResponse<int>());
            void Subscribe(AwaitOperation operation) { }
            async Task RunAsync()
            {
                await Task.Yield();

        """;

    /// <summary>
    /// Reading Ok counts as use of the response. RetryAsync may be ignored although it returns the
    /// same type as SaveAsync, and RunAsync has no response to lose.
    /// </summary>
    [Theory]
    [InlineData("await SaveAsync();", "WAIT001")]
    [InlineData("await ReadAsync();", "WAIT001")]
    [InlineData("SaveAsync().Forget();", "WAIT001")]
    [InlineData("Subscribe(AwaitOperation.Drop);", "WAIT002")]
    [InlineData("Subscribe(AwaitOperation.Sequential);", "WAIT002")]
    [InlineData("Subscribe(AwaitOperation.Switch);", null)]
    [InlineData("if ((await SaveAsync()).Ok) return;", null)]
    [InlineData("await NetworkUtil.RetryAsync();", null)]
    [InlineData("RunAsync().Forget();", null)]
    public async Task Ignored_responses_and_streams_that_await_work_are_refused(string statement, string? id) =>
        Assert.Equal(id is null ? [] : [id], await Rules.FindAsync(new WaitingAnalyser(), "Feature", ("Feature.cs", Around + statement + "\n} }")));
}
