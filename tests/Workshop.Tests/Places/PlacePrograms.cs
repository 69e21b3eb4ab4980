/*
 * Runs one program for each user of a place, all with the same servers, data folder, clock and
 * collector of errors. StartAsync leads them along the place's road, and DoAsync then acts in the
 * program of one user. DisposeAsync must follow, since it ends the programs and servers and
 * deletes the folder.
 */
namespace Tesmira.Workshop;

/// <summary>The programs of the users who meet at a place, with servers of their own.</summary>
internal sealed class PlacePrograms : IAsyncDisposable
{
    /// <summary>How large the users' windows are.</summary>
    public static readonly string Size = Environment.GetEnvironmentVariable("TESMIRA_SIZE") ?? "540x960";

    private readonly DirectoryInfo _data;
    private readonly InProcessServers _servers;
    private readonly JourneyErrors _errors;
    private readonly Dictionary<string, SteppedProgram> _programs;

    private PlacePrograms(DirectoryInfo data, InProcessServers servers, IReadOnlyList<string> users)
    {
        _data = data;
        _servers = servers;
        _errors = new JourneyErrors(ServerLink.LogOf(data.FullName));
        // One clock for all programs. Its speed depends on whether users have to meet: a single
        // user gets SingleSpeed, two or more get MeetingSpeed.
        var clock = new SharedClock(users.Count > 1 ? SharedClock.MeetingSpeed : SharedClock.SingleSpeed);
        _programs = users.ToDictionary(
            static user => user,
            user => new SteppedProgram(
                ["--offscreen", "--size", Size, "--language", "en", "--data", data.FullName, "--user", user],
                clock,
                _errors.Add
            )
        );
    }

    /// <summary>Completes when all users have arrived.</summary>
    public static async Task<PlacePrograms> StartAsync(Place place)
    {
        var data = Directory.CreateTempSubdirectory("tesmira-places-");
        var programs = new PlacePrograms(data, await InProcessServers.StartAsync(data.FullName), place.Users);
        foreach (var line in place.Road)
        {
            // The users of a line take its step at the same time, and the next line waits for all
            // of them.
            var failures = await Task.WhenAll(line.Users.Select(user => programs._programs[user].TryAsync(line.Step)));
            if (failures.FirstOrDefault(static failure => failure != null) is not { } failure)
                continue;
            // The caller gets no object to dispose when this throws, so everything started so far
            // ends here.
            await programs.DisposeAsync();
            throw new InvalidOperationException($"{line.Place}: {line.Step}: {failure}");
        }
        return programs;
    }

    /// <summary>Does this in the user's program. Throws when the program ends, or logs an error.</summary>
    public async Task<bool> DoAsync(string user, Func<Journey, Task<bool>> act)
    {
        // The program hands back only a failure, so the answer of the act leaves through this
        // variable.
        var result = false;
        var failure = await _programs[user]
            .DoAsync(async journey =>
            {
                result = await act(journey);
                return null;
            });
        // The errors are those of all programs here, so the user named is the one who acted, not
        // always the one whose program logged it.
        return (failure ?? _errors.TakeUnexpected()) is { } trouble ? throw new InvalidOperationException($"{user}: {trouble}") : result;
    }

    public async ValueTask DisposeAsync()
    {
        // Programs end before the servers they use, and the folder goes last because both were
        // given it.
        foreach (var program in _programs.Values)
            program.Dispose();
        await _servers.DisposeAsync();
        JourneyRunner.TryDelete(_data);
    }
}
