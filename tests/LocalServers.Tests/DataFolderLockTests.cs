/*
 * Checks the file in which running servers announce their address, inside the data folder that
 * they hold locked. The lock is acquired first, which also creates the subfolder, and
 * AnnounceAsync then writes the file and keeps running until it is cancelled or the folder
 * disappears.
 */
namespace Tesmira.LocalServers;

public sealed class DataFolderLockTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-place").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>
    /// A well-formed file left by killed servers is simply replaced. One without a valid address,
    /// even an empty one, is first set aside as damaged.
    /// </summary>
    [Theory]
    [InlineData("http://127.0.0.1:5000/\nkey of killed servers\n", false)]
    [InlineData("junk\nkey\n", true)]
    [InlineData("", true)]
    public async Task The_servers_address_file_is_rewritten_and_a_damaged_one_is_kept(string left, bool isDamaged)
    {
        using var folderLock = DataFolderLock.TryAcquire(_folder)!;
        var file = Path.Combine(_folder, "servers", "address");
        var damaged = new DamagedFiles();
        File.WriteAllText(file, left);
        using var end = new CancellationTokenSource();

        var announcing = folderLock.AnnounceAsync("http://127.0.0.1:6000/", "key", damaged, end.Token);
        await end.CancelAsync();
        await announcing;

        Assert.Equal(["http://127.0.0.1:6000/", "key"], File.ReadAllLines(file));
        Assert.Equal(isDamaged ? [left] : [], damaged.NewFor("anna").Select(File.ReadAllText));
        // Without the execute right on the folder, other accounts on the machine cannot reach the
        // key inside.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(
                UnixFileMode.None,
                File.GetUnixFileMode(Path.GetDirectoryName(file)!) & (UnixFileMode.GroupExecute | UnixFileMode.OtherExecute)
            );
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Servers_whose_folder_was_deleted_end_and_leave_the_next_ones_alone(bool areNextRunning)
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows deletes no files that are in use.");
        var file = Path.Combine(_folder, "servers", "address");
        var folderLock = DataFolderLock.TryAcquire(_folder)!;
        var announcing = folderLock.AnnounceAsync("http://127.0.0.1:5000/", "key", new DamagedFiles(), CancellationToken.None);
        // The file exists before anything is awaited, so it is written before AnnounceAsync first
        // yields.
        Assert.True(File.Exists(file));

        Directory.Delete(Path.GetDirectoryName(file)!, recursive: true);
        using var next = areNextRunning ? DataFolderLock.TryAcquire(_folder) : null;
        if (areNextRunning)
            File.WriteAllText(file, "http://127.0.0.1:6000/\nkey\n");
        // The token is never cancelled, so only noticing the lost folder can end this.
        await announcing.WaitAsync(TimeSpan.FromSeconds(20));
        folderLock.Dispose();

        // Disposing the old lock must not delete the address that the next servers wrote at the
        // same path.
        Assert.Equal(areNextRunning, File.Exists(file));
    }
}
