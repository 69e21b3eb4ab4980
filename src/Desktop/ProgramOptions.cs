using System.Globalization;
using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>What the command line asks for.</summary>
internal sealed record ProgramOptions
{
    public const string Help = """
        --offscreen      draws without a window, for machines without a display
        --size WxH       size of the picture, 540x960 unless given
        --seconds N      ends after this time
        --data FOLDER    keeps settings and downloads here
        --user NAME      who is signed in; programs with different names run side by side
        --language CODE  speaks this language, as en or pt-BR
        --scene PATH     shows this scene instead of the program's own
        --journey FILE   is driven by the steps in the file, then ends; fails with the first step that does
        """;

    private const string BootScene = "Tesmira/Scenes/Boot";

    public bool Offscreen { get; private init; }
    public int Width { get; private init; } = 540;
    public int Height { get; private init; } = 960;
    public float? Seconds { get; private init; }
    public string? Data { get; private init; }
    public string User { get; private init; } = "me";
    public string? Language { get; private init; }
    public string Scene { get; private init; } = BootScene;

    /// <summary>Only the program's own scene talks to a host.</summary>
    public bool HasHost => Scene == BootScene;
    public string? Journey { get; private init; }

    public HostOptions ForHost() =>
        new(Data ?? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData), "Tesmira"), User, Language);

    /// <summary>Reads the arguments; a <see cref="FormatException"/> says what it does not understand.</summary>
    public static ProgramOptions Read(IReadOnlyList<string> arguments)
    {
        var options = new ProgramOptions();
        for (var i = 0; i < arguments.Count; i++)
        {
            var name = arguments[i];
            options = name switch
            {
                "--offscreen" => options with { Offscreen = true },
                "--size" => options.WithSize(Value()),
                "--seconds" => options with { Seconds = Number(Value()) },
                "--data" => options with { Data = Path.GetFullPath(Value()) },
                "--user" => options with { User = Name(Value()) },
                "--language" => options with { Language = Known(Value()) },
                "--scene" => options with { Scene = Value() },
                "--journey" => options with { Journey = Existing(Value()) },
                _ => throw new FormatException($"Unknown option: {name}"),
            };

            string Value() => ++i < arguments.Count ? arguments[i] : throw new FormatException($"{name} needs a value.");
        }
        return options;
    }

    public AppOptions ForApp() =>
        AppSetup.MakeOptions(typeof(CharacterView).Assembly, typeof(Router).Assembly, typeof(ProgramOptions).Assembly) with
        {
            FirstScene = Scene,
            DataFolder = ForHost().UserFolder,
            WindowWidth = Width,
            WindowHeight = Height,
            Offscreen = Offscreen,
        };

    private ProgramOptions WithSize(string text) =>
        text.Split('x') is [var width, var height] && int.TryParse(width, out var w) && int.TryParse(height, out var h) && w > 0 && h > 0
            ? this with
            {
                Width = w,
                Height = h,
            }
            : throw new FormatException($"A size reads like 540x960, not {text}.");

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

    private static string Existing(string file) =>
        File.Exists(file) ? Path.GetFullPath(file) : throw new FormatException($"There is no file {file}.");
}
