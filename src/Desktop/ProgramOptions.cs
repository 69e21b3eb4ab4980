/*
 * Turns the command line into an immutable record that the rest of the start reads. Read goes
 * through the arguments from left to right and replaces the record with a changed copy at each
 * option, so a repeated option overrides the earlier one, while --fault and --delay add up.
 * Settings of the user and the servers gather in Host; ForApp later derives the AppOptions from
 * the finished record. An argument that is not understood ends in a FormatException, which the
 * program's start prints with the help before it returns 2.
 */
using System.Globalization;
using System.Reflection;

namespace Tesmira.Desktop;

/// <summary>The options from the command line.</summary>
internal sealed record ProgramOptions
{
    public const string Help = """
        --try WORD       shows one piece of the program by itself, and saved changes at once; stands first
        --offscreen      draws without a window, for machines without a display
        --size WxH       size of the window, otherwise as it was last, or 540x960
        --seconds N      ends after this time
        --data FOLDER    keeps settings and downloads here
        --user NAME      who is signed in; programs with different names run side by side
        --language CODE  speaks this language, such as en or pt-BR
        --region CODE    is used in this country, such as JP
        --graphics WORD  low, middle or high
        --debug          is a developer: the servers answer the calls that are only for those
        --coins N        gives the user this many coins
        --fault PATH=500 lets the local servers fail for addresses that contain PATH; "silent" answers nothing
        --delay MS       lets them wait before each answer
        --patience N     treats a connection as lost after N seconds without data, not 20
        --camera FILE    plays this video as the camera
        --journey FILE   is driven by the steps in the file, then ends; fails with the first step that does
        --newcomer       lets a journey's new user choose an avatar first, as all others do
        --pictures FOLDER keeps the journey's pictures here instead of in build/journeys
        """;

    /// <summary>Given in place of a journey file: the steps are read one by one from the standard input.</summary>
    public const string StandardInput = "-";

    public const string BootScene = "Tesmira/Scenes/Boot";

    /// <summary>
    /// Width divided by height, 0.5625, which is also the shape of the default 540x960. The f makes
    /// this a floating-point division; as integers, 9 / 16 would be 0.
    /// </summary>
    private const float PhoneAspect = 9 / 16f;

    /// <summary>That of the widest usual displays. In a wider window, eyes and mouse would have long ways to the interface at its edges.</summary>
    private const float DisplayAspect = 12 / 5f;

    /// <summary>Where the classes that templates name are looked for.</summary>
    private static readonly string[] ComponentAssemblies =
    [
        "Tesmira.Avatars",
        "Tesmira.Features",
        "Tesmira.Worlds",
        "Tesmira.MiniGames",
        "Tesmira.Fishing",
        "Tesmira.DevTools",
        "Tesmira",
    ];

    public bool Offscreen { get; private init; }
    public int Width { get; private init; } = 540;
    public int Height { get; private init; } = 960;
    /// <summary>
    /// Set by --size even if it names the default 540x960, so that ForApp can tell a chosen size
    /// from none.
    /// </summary>
    public bool HasSize { get; private init; }
    /// <summary>
    /// Null without --seconds, and then no timer is started that quits the program.
    /// </summary>
    public float? Seconds { get; private init; }
    public HostOptions Host { get; private init; } = new();
    /// <summary>
    /// Null without --patience; ForApp then takes IdleTimeout.Default.
    /// </summary>
    public TimeSpan? NetworkTimeout { get; private init; }
    public string? Camera { get; private init; }
    /// <summary>
    /// Null, "-" or a full path, and each starts the program differently. A path goes to
    /// JourneyRunner before any window opens, "-" opens the window and follows the input, and null
    /// is an ordinary run, for which sign-up is required.
    /// </summary>
    public string? Journey { get; private init; }
    public string? Pictures { get; private init; }

    /// <summary>Reads the arguments; a <see cref="FormatException"/> says what it does not understand.</summary>
    public static ProgramOptions Read(IReadOnlyList<string> arguments)
    {
        var options = new ProgramOptions();
        for (var i = 0; i < arguments.Count; i++)
        {
            // Kept before Value moves on to the next argument, so that its error message names the
            // option.
            var name = arguments[i];
            options = name switch
            {
                "--offscreen" => options with { Offscreen = true },
                "--size" => options.WithSize(Value()),
                "--seconds" => options with { Seconds = Number(Value()) },
                "--data" => options.With(options.Host with { DataFolder = Path.GetFullPath(Value()) }),
                "--user" => options.With(options.Host with { User = Name(Value()) }),
                "--language" => options.With(options.Host with { Language = Known(Value()) }),
                "--region" => options.With(options.Host with { Region = Value() }),
                "--graphics" => options.With(options.Host with { GraphicQuality = Quality(Value()) }),
                "--debug" => options.With(options.Host with { IsDebug = true }),
                "--coins" => options.With(options.Host with { Coins = (int)Number(Value()) }),
                "--fault" => options.WithServers("fault " + Value()),
                "--delay" => options.WithServers("delay " + Value()),
                "--patience" => options with { NetworkTimeout = TimeSpan.FromSeconds(Number(Value())) },
                "--camera" => options with { Camera = Existing(Value()) },
                "--journey" => options with { Journey = Existing(Value()) },
                "--newcomer" => options.With(options.Host with { RequiresSignUp = true }),
                "--pictures" => options with { Pictures = Path.GetFullPath(Value()) },
                _ => throw new FormatException($"Unknown option: {name}"),
            };

            string Value()
            {
                // Moves the loop's own counter, so that the loop does not read the value as an
                // option. For "--seconds 5", i goes from 0 to 1 here and to 2 in the loop.
                i++;
                return i < arguments.Count ? arguments[i] : throw new FormatException($"{name} needs a value.");
            }
        }
        return options;
    }

    /// <summary>
    /// Loads the component assemblies by name, so it throws if one of them cannot be found. The
    /// window is remembered only if neither --size nor --offscreen was given; otherwise a size for
    /// one run would become that of the next.
    /// </summary>
    public AppOptions ForApp() =>
        AppSetup.MakeOptions([.. ComponentAssemblies.Select(Assembly.Load)]) with
        {
            FirstScene = BootScene,
            DataFolder = Host.UserFolder,
            WindowWidth = Width,
            WindowHeight = Height,
            RemembersWindow = !HasSize && !Offscreen,
            AspectRatios = (PhoneAspect, DisplayAspect),
            Offscreen = Offscreen,
            Prepares = !Offscreen,
            NetworkTimeout = NetworkTimeout ?? IdleTimeout.Default,
        };

    /// <summary>
    /// Host is a record within this one, so changing one of its values takes two copies: the caller
    /// makes that of Host, and this makes the outer one.
    /// </summary>
    private ProgramOptions With(HostOptions host) => this with { Host = host };

    /// <summary>
    /// Appends rather than replaces: "--fault shop=500 --delay 200" leaves the commands "fault
    /// shop=500" and "delay 200", in this order.
    /// </summary>
    private ProgramOptions WithServers(string command) => With(Host with { ServerCommands = [.. Host.ServerCommands, command] });

    /// <summary>
    /// Needs exactly two positive whole numbers around one small x. "800x600" gives 800 and 600,
    /// while "800", "800X600", "1x2x3" and "0x600" throw.
    /// </summary>
    private ProgramOptions WithSize(string text) =>
        text.Split('x') is [var width, var height] && int.TryParse(width, out var w) && int.TryParse(height, out var h) && w > 0 && h > 0
            ? this with
            {
                Width = w,
                Height = h,
                HasSize = true,
            }
            : throw new FormatException($"A size reads like 540x960, not {text}.");

    /// <summary>
    /// Reads by the invariant culture, so that 2.5 means the same on every machine. --coins casts
    /// the result to int, which cuts off the fraction: 2.9 gives 2.
    /// </summary>
    private static float Number(string text) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw new FormatException($"{text} is no number.");

    /// <summary>A name becomes a folder, so it holds letters, digits, "-" and "_" only.</summary>
    private static string Name(string text) =>
        text.All(letter => char.IsLetterOrDigit(letter) || letter is '-' or '_')
            ? text
            : throw new FormatException($"A user's name has letters and digits only, not {text}.");

    private static string Known(string language) =>
        Localizer.AvailableLanguageList.Contains(language)
            ? language
            : throw new FormatException($"The languages are {string.Join(", ", Localizer.AvailableLanguageList)}, not {language}.");

    /// <summary>
    /// TryParse also accepts digits, even for a value that no member has; IsDefined turns those
    /// down.
    /// </summary>
    private static GraphicQuality Quality(string word) =>
        Enum.TryParse<GraphicQuality>(word, ignoreCase: true, out var quality) && Enum.IsDefined(quality)
            ? quality
            : throw new FormatException($"Graphics are low, middle or high, not {word}.");

    /// <summary>
    /// The mark for standard input comes back unchanged and before the file check, since the
    /// program's start compares Journey with it. Other paths are made absolute, so they hold even
    /// if the current folder changes.
    /// </summary>
    private static string Existing(string file) =>
        file == StandardInput ? file
        : File.Exists(file) ? Path.GetFullPath(file)
        : throw new FormatException($"There is no file {file}.");
}
