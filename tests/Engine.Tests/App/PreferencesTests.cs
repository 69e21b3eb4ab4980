/// <summary>
/// Checks that preferences survive restarts, crashes, full disks and a second program, by starting
/// apps on one data folder and looking at its preferences.json. The test framework makes a new
/// instance for each test, so each has its own folder, which Dispose deletes. Closing an app saves
/// its unsaved changes, and a save first writes a file ending in .new, so a directory of that name
/// makes saves fail.
/// </summary>
public sealed class PreferencesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("preferences").FullName;

    private string Stored => Path.Combine(_folder, "preferences.json");

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Values_of_every_type_survive_a_restart()
    {
        using (Start())
        {
            App.Preferences.Set("count", int.MinValue);
            App.Preferences.Set("volume", 0.1f);
            // JSON has no number for NaN, so it has to be stored in another form.
            App.Preferences.Set("broken", float.NaN);
            App.Preferences.Set("name", "\"Mika\" 🐟\n");
            App.Preferences.Set("gone", 1);
            App.Preferences.Save();
            // Removed after the last Save, so only the save on closing can carry this to the disk.
            App.Preferences.Remove("gone");
        }
        using var app = Start();
        Assert.Equal(int.MinValue, App.Preferences.Get("count", 0));
        Assert.Equal(0.1f, App.Preferences.Get("volume", 0f));
        Assert.True(float.IsNaN(App.Preferences.Get("broken", 0f)));
        Assert.Equal("\"Mika\" 🐟\n", App.Preferences.Get("name", ""));
        Assert.False(App.Preferences.Has("gone"));
        // A text that is no number yields the default instead of an error.
        Assert.Equal(7, App.Preferences.Get("name", 7));
    }

    [Fact]
    public void Changes_are_saved_soon_in_case_the_program_crashes()
    {
        using var app = Start();
        App.Preferences.Set("name", "Mika");
        App.Preferences.Set("name", "Ren");
        // Save isn't called and the app stays open, so the file can only come from the delayed
        // save, which must hold the later of the two values.
        app.Finish(App.Frame.Until(() => File.Exists(Stored)), withinSeconds: 5);
        Assert.Contains("Ren", File.ReadAllText(Stored));
    }

    [Fact]
    public void A_failed_save_is_repeated_once_the_disk_allows_it()
    {
        Directory.CreateDirectory(Stored + ".new"); // stands in the way, as a full disk would
        using var app = Start();
        var warnings = Warnings();
        App.Preferences.Set("name", "Mika");
        // The warning proves that a save has failed. After the way is cleared nothing is set
        // again, so the file appears only if the save is repeated by itself.
        app.Finish(App.Frame.Until(() => warnings.Count > 0), withinSeconds: 5);
        Directory.Delete(Stored + ".new");
        app.Finish(App.Frame.Until(() => File.Exists(Stored)), withinSeconds: 5);
        Assert.Contains("Mika", File.ReadAllText(Stored));
    }

    /// <summary>
    /// An empty file, JSON that breaks off, and valid JSON that is not an object.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("{\"name\": \"Mi")]
    [InlineData("[1]")]
    public void A_damaged_file_is_renamed_and_defaults_are_used(string content)
    {
        File.WriteAllText(Stored, content);
        using (Start())
        {
            var warnings = Warnings();
            Assert.Equal("?", App.Preferences.Get("name", "?"));
            Assert.Single(warnings);
            // Saved on closing into a fresh file, while the damaged content remains under its new
            // name.
            App.Preferences.Set("name", "Ren");
        }
        Assert.Equal(content, File.ReadAllText(Stored + ".damaged"));
        using var app = Start();
        Assert.Equal("Ren", App.Preferences.Get("name", "?"));
    }

    [Fact]
    public void A_failed_save_is_reported_once_and_the_old_file_stays()
    {
        File.WriteAllText(Stored, "{\"name\": \"Mika\"}");
        Directory.CreateDirectory(Stored + ".new"); // stands in the way, as a full disk would
        using (Start())
        {
            var warnings = Warnings();
            App.Preferences.Set("name", "Ren");
            // Both saves fail, but only the first one warns. The new value stays readable in
            // memory, and the old file is untouched because the failure comes before it is
            // replaced.
            App.Preferences.Save();
            App.Preferences.Save();
            Assert.Single(warnings);
            Assert.Equal("Ren", App.Preferences.Get("name", "?"));
        }
        Assert.Contains("Mika", File.ReadAllText(Stored));
    }

    [Fact]
    public void Changes_saved_by_a_second_program_are_kept()
    {
        using (Start())
        {
            App.Preferences.Set("name", "Ren");
            App.Preferences.Save();
            App.Preferences.Set("seen", 1);
            App.Preferences.Save();
            // Stands for another program's save. Closing then adds only count, which changed since
            // the last Save: name was already saved, so Mika stays, and seen is gone because this
            // file lacks it. The receipt is text but can be read as the number 7.
            File.WriteAllText(Stored, "{\"name\": \"Mika\", \"receipt\": \"7\"}");
            App.Preferences.Set("count", 2);
        }
        using var app = Start();
        Assert.Equal(("Mika", 7, 2), (App.Preferences.Get("name", ""), App.Preferences.Get("receipt", 0), App.Preferences.Get("count", 0)));
        Assert.False(App.Preferences.Has("seen"));
    }

    private TestApp Start() => TestApp.Start(new AppOptions { DataFolder = _folder });

    /// <summary>
    /// Call this after Start, because it listens to the log of the running app and collects only
    /// what is written from then on.
    /// </summary>
    private static List<LogEntry> Warnings()
    {
        var warnings = new List<LogEntry>();
        App.Log.Written.Where(entry => entry.Level == LogLevel.Warning).Subscribe(warnings.Add);
        return warnings;
    }
}
