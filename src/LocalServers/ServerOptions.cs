using System.Diagnostics.CodeAnalysis;

namespace Tesmira.LocalServers;

/// <summary>What the command line decides.</summary>
public sealed record ServerOptions
{
    public const string Help = """
        Options:
          --data FOLDER     keeps users, looks and items here
          --content FOLDER  the built content: bundles, catalogue and files
          --port NUMBER     listens here; any free port without it
          --log FILE        writes its lines here instead of the screen
          --alone           goes on when no program uses it
          --fault PATH=CODE answers requests whose path holds PATH with this status; CODE may be silent, half or damaged
          --delay MS        waits this long before each answer
        """;

    public string DataFolder { get; init; } = "";
    public string ContentFolder { get; init; } = "";
    public string? LogFile { get; init; }
    public int Port { get; init; }
    public bool Alone { get; init; }

    /// <summary>Commands for <see cref="Behaviour"/>, as a running server takes them too.</summary>
    public IReadOnlyList<string> Behaviour { get; init; } = [];

    public static bool TryRead(IReadOnlyList<string> args, [NotNullWhen(true)] out ServerOptions? options, [NotNullWhen(false)] out string? problem)
    {
        (options, problem) = (null, null);
        var read = new ServerOptions();
        for (var i = 0; i < args.Count; i++)
        {
            if (args[i] == "--alone")
            {
                read = read with { Alone = true };
                continue;
            }
            if (i + 1 == args.Count)
                return Fail(out problem, $"{args[i]} needs a value.");
            var value = args[i + 1];
            switch (args[i++])
            {
                case "--data":
                    read = read with { DataFolder = Path.GetFullPath(value) };
                    break;
                case "--content":
                    read = read with { ContentFolder = Path.GetFullPath(value) };
                    break;
                case "--log":
                    read = read with { LogFile = Path.GetFullPath(value) };
                    break;
                case "--port" when ushort.TryParse(value, out var port):
                    read = read with { Port = port };
                    break;
                case "--fault":
                    read = read with { Behaviour = [.. read.Behaviour, "fault " + value] };
                    break;
                case "--delay":
                    read = read with { Behaviour = [.. read.Behaviour, "delay " + value] };
                    break;
                default:
                    return Fail(out problem, $"{args[i - 1]} {value} is not understood.");
            }
        }
        if (read.DataFolder == "" || read.ContentFolder == "")
            return Fail(out problem, "--data and --content are needed.");
        foreach (var command in read.Behaviour)
            if (!new Behaviour().TryObey(command, out problem))
                return false;
        options = read;
        return true;
    }

    private static bool Fail(out string problem, string text)
    {
        problem = text;
        return false;
    }
}
