/*
 * Opens the chosen pieces one after the other and photographs each in six window sizes, both as
 * full-size files and small on shared sheets. Make picks the pieces and runs them on one bench;
 * OpenAsync opens a piece and, if words were given, runs its steps with a picture after each;
 * PhotographAsync resizes the window, waits for rest and stores the result. A piece or step that
 * fails is reported on the error output, and the run goes on with the next piece.
 */
using SkiaSharp;
using Tesmira.Content;

namespace Tesmira.Workshop;

/// <summary>
/// "windows FOLDER [WORD …]" opens pieces and photographs each in windows of several sizes. Words choose those whose names hold one of them,
/// and bring a picture after each of their steps, too.
/// </summary>
internal static class WindowSheets
{
    private const int PiecesOnSheet = 5;
    private const int HeightOnSheet = 300;

    /// <summary>What moves because the window's size has changed comes to rest within this time.</summary>
    private const float SecondsToSettle = 1;

    /// <summary>
    /// The first is also the size the program starts with in Make, and the one PhotographAsync goes
    /// back to, so these belong together.
    /// </summary>
    private static readonly (int Width, int Height)[] Sizes = [(540, 960), (640, 900), (900, 960), (1280, 800), (1920, 1080), (2560, 1080)];

    /// <summary>Pieces that show a window or a place, and not one thing.</summary>
    private static readonly string[] Usual = ["Windows/", "Live/", "Rooms/", "Worlds/", "Games/", "Host/", "Fishing/Harbour"];

    public static int Make(string folder, IReadOnlyList<string> words)
    {
        // Words replace the usual choice and do not add to it. One match is enough, whatever the
        // case.
        var wanted = words.Count > 0 ? words : Usual;
        var pieces = Piece
            .FindAll()
            .Where(piece => !piece.NeedsNewUser && wanted.Any(word => piece.Name.Contains(word, StringComparison.OrdinalIgnoreCase)))
            .ToList();
        Directory.CreateDirectory(folder);
        SheetProgram.Run(
            "540x960",
            async (app, _) =>
            {
                using var bench = new Bench();
                using var idle = new IdleDetector();
                foreach (var (part, few) in pieces.Chunk(PiecesOnSheet).Index())
                {
                    var sheet = new Sheet();
                    foreach (var piece in few)
                        await OpenAsync(bench, piece, hasSteps: words.Count > 0, name => PhotographAsync(app, idle, name, sheet, folder));
                    sheet.Save(Path.Combine(folder, $"windows-{part + 1}.png"));
                }
            }
        );
        return 0;
    }

    private static async Task OpenAsync(Bench bench, Piece piece, bool hasSteps, Func<string, Task> photograph)
    {
        try
        {
            await bench.OpenPieceAsync(piece);
        }
        catch (InvalidOperationException error)
        {
            // Goes on to the photograph, so the sheet keeps a row for this piece that shows how
            // far it came.
            Console.Error.WriteLine($"{piece.Name}: {error.Message}");
        }
        await photograph(piece.Name);
        // Copies the steps, so the loop does not depend on changes to the bench's list while they
        // run.
        foreach (var (index, step) in (hasSteps ? bench.Steps.ToArray() : []).Index())
        {
            await step.RunAsync();
            if (step.Failure != null)
            {
                // Later steps build on this one, so they are left out.
                Console.Error.WriteLine($"{piece.Name}, {step.Name}: {step.Failure}");
                return;
            }
            await photograph($"{piece.Name}, step {index + 1}");
        }
    }

    private static async Task PhotographAsync(TestApp app, IdleDetector idle, string name, Sheet sheet, string folder)
    {
        sheet.BeginRow(name);
        foreach (var (width, height) in Sizes)
        {
            app.Resize(width, height);
            // The fixed wait comes before the idle check, which then covers what still goes on
            // after it.
            await App.Frame.Delay(SecondsToSettle);
            await idle.WaitAsync();
            using var picture = await TakePictureAsync();
            // A slash in the name would lead into another folder, so "Live/Start" is stored as
            // "Live Start 540x960.png".
            await File.WriteAllBytesAsync(Path.Combine(folder, $"{name.Replace('/', ' ')} {width}x{height}.png"), Picture.Png(picture));
            // Scaled to equal height with the proportions kept: 1920x1080 becomes 533x300. The
            // sheet owns this copy, while the full-size picture is freed here.
            sheet.Add(picture.Resize(new SKSizeI(HeightOnSheet * width / height, HeightOnSheet), new SKSamplingOptions(SKCubicResampler.Mitchell)));
        }
        // The next step or piece then begins at the same size as the first one did.
        app.Resize(Sizes[0].Width, Sizes[0].Height);
    }

    private static async Task<SKBitmap> TakePictureAsync()
    {
        var photo = await AppDriver.PictureAsync();
        var picture = Studio.UprightCopy(photo);
        photo.DestroyNow();
        return picture;
    }
}
