/*
 * Turns the command line into an immutable record that the rest of the program reads. Each
 * argument yields a changed copy of the options so far, so the last of several equal options wins,
 * while fault commands add up in their order. Fault commands are tried out while reading, and so a
 * mistake in one is reported like an unknown option, before any server starts.
 */
namespace Tesmira.LocalServers;

/// <summary>What the command line decides.</summary>
public sealed record ServerOptions
{
    public const string Help = """
        Options:
          --data FOLDER     keeps users, looks and items here; where the program keeps them without it
          --content FOLDER  the built content: bundles, catalogue and files; build/content without it
          --port NUMBER     listens here; any free port without it
          --log FILE        writes its lines here instead of the screen
          --seed NUMBER     makes every draw repeatable
          --alone           goes on when no program uses it
          --fault PATH=CODE answers requests whose path holds PATH with this status; CODE may be silent, late, half, damaged, page or crash
          --delay MS        waits this long before each answer
          --well            ends all faults and delays
        When servers of this data folder run already, they are told to behave so.
        """;

    /// <summary>
    /// Create makes the system's folder if it is missing; otherwise its path would come back empty
    /// and the data would land relative to the working directory.
    /// </summary>
    public string DataFolder { get; init; } =
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData, Environment.SpecialFolderOption.Create), "Tesmira");
    /// <summary>
    /// Relative to the directory the program is started from.
    /// </summary>
    public string ContentFolder { get; init; } = Path.GetFullPath("build/content");
    public string? LogFile { get; init; }
    /// <summary>
    /// 0 lets the system choose a free port.
    /// </summary>
    public int Port { get; init; }
    public int? Seed { get; init; }
    public bool Alone { get; init; }

    /// <summary>Commands for <see cref="FaultInjection"/>, in the form that a running server accepts too.</summary>
    public IReadOnlyList<string> FaultCommands { get; init; } = [];

    /// <summary>Reads the arguments; a <see cref="FormatException"/> says what it does not understand.</summary>
    public static ServerOptions Read(IReadOnlyList<string> arguments)
    {
        var options = new ServerOptions();
        for (var i = 0; i < arguments.Count; i++)
        {
            var name = arguments[i];
            options = name switch
            {
                "--alone" => options with { Alone = true },
                "--data" => options with { DataFolder = Path.GetFullPath(Value()) },
                "--content" => options with { ContentFolder = Path.GetFullPath(Value()) },
                "--log" => options with { LogFile = Path.GetFullPath(Value()) },
                "--port" => options with { Port = ReadPort(Value()) },
                "--seed" => options with { Seed = int.Parse(Value()) },
                "--fault" => options.With("fault " + Value()),
                "--delay" => options.With("delay " + Value()),
                "--well" => options.With("well"),
                _ => throw new FormatException($"Unknown option: {name}"),
            };

            // Moves the loop's index on, so that the value is not read as an option next. It must
            // be called once per option, and only by those that take a value.
            string Value()
            {
                i++;
                return i < arguments.Count ? arguments[i] : throw new FormatException($"{name} needs a value.");
            }
        }
        return options;
    }

    /// <summary>
    /// Runs the command on an instance that is then thrown away, just to learn whether it is
    /// understood. The text is kept, since the servers run it again on their own instance or send
    /// it to those already running.
    /// </summary>
    private ServerOptions With(string command) =>
        new FaultInjection().TryRun(command, out var problem)
            ? this with
            {
                FaultCommands = [.. FaultCommands, command],
            }
            : throw new FormatException(problem);

    /// <summary>
    /// The range of ushort is that of ports: 65535 passes, while 70000, -1 and words are refused. 0
    /// is accepted and means any free port.
    /// </summary>
    private static int ReadPort(string text) => ushort.TryParse(text, out var port) ? port : throw new FormatException($"There is no port {text}.");
}
