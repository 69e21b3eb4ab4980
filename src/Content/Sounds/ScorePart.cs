/*
 * Turns lines of text into timed notes for instruments that start together. AddChords has to come
 * first where a line names chord tones or ends with "*", because both look into its list of one
 * chord per step. Begin then picks an instrument and rewinds to step 0, and Add reads lines that
 * each go on where the one before stopped. The notes of all instruments gather in one list, and
 * Length is the longest of the chords and the lines.
 */
namespace Tesmira.Content;

/// <summary>A stretch of music in which all instruments begin together.</summary>
internal sealed class ScorePart
{
    private const float Accent = 1.4f;
    private const float Soft = .55f;

    private readonly List<Chord> _chords = [];
    private readonly List<ScoreNote> _notes = [];
    private readonly List<ScoreNote> _sounding = [];
    private Instrument? _instrument;
    private float _volume;
    private int _step;
    private int _bar;

    public IReadOnlyList<ScoreNote> Notes => _notes;

    /// <summary>In steps.</summary>
    public int Length { get; private set; }

    /// <summary>Bars are separated by "|"; the chords of a bar share its time.</summary>
    public void AddChords(IReadOnlyList<string> words, int bar)
    {
        _bar = bar;
        foreach (var names in string.Join(' ', words).Split('|', StringSplitOptions.TrimEntries).Select(names => names.Split(' ')))
        {
            var chords = names.Select(Chord.Read).ToArray();
            // Integer division shares out the steps in order: 3 chords in a bar of 16 get steps 0
            // to 5, 6 to 10 and 11 to 15.
            for (var step = 0; step < bar; step++)
                _chords.Add(chords[step * chords.Length / bar]);
        }
        Length = Math.Max(Length, _chords.Count);
    }

    public void Begin(Instrument instrument, float volume)
    {
        _instrument = instrument;
        _volume = volume;
        _step = 0;
        _sounding.Clear();
    }

    /// <summary>A "*" at the end repeats the line to the end of the chords.</summary>
    public void Add(IReadOnlyList<string> words)
    {
        var repeats = words[^1] == "*";
        var bars = string.Join(' ', repeats ? words.SkipLast(1) : words)
            .Split('|')
            .Select(bar => bar.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        // ToArray checks all bars before the first note is added, so a bar of the wrong length
        // throws without leaving half a line behind.
        var symbols = bars.SelectMany(CheckBar).ToArray();
        // Only whole lines repeat, so the last round can run past the chords. A line without
        // symbols never moves _step and would loop forever.
        do
        {
            foreach (var symbol in symbols)
                Add(symbol);
        } while (repeats && symbols.Length > 0 && _step < _chords.Count);
    }

    /// <summary>Where there are chords, a bar of the wrong length would shift all that follows against them.</summary>
    private string[] CheckBar(string[] symbols) =>
        _bar == 0 || symbols.Length == _bar ? symbols : throw new FormatException($"This bar has {symbols.Length} steps in place of {_bar}.");

    private void Add(string symbol)
    {
        if (_instrument is null)
            throw new FormatException("An instrument and its volume must come first.");
        // These are the same objects as in _notes, so they grow longer there too. After a rest the
        // list is empty and only the step passes.
        if (symbol == ".")
            foreach (var note in _sounding)
                note.Steps++;
        else
        {
            _sounding.Clear();
            if (symbol != "-")
                Play(_instrument, symbol);
            _notes.AddRange(_sounding);
        }
        _step++;
        Length = Math.Max(Length, _step);
    }

    private void Play(Instrument instrument, string symbol)
    {
        // The last character alone sets the strength, and it holds for all names joined by "+".
        var strength = symbol[^1] switch
        {
            '!' => Accent,
            '?' => Soft,
            _ => 1,
        };
        foreach (var name in symbol.TrimEnd('!', '?').Split('+'))
        foreach (var tone in Tones(instrument, name))
            _sounding.Add(new ScoreNote(instrument, Pitch.Frequency(tone), _step, _volume * strength));
    }

    private IEnumerable<int> Tones(Instrument instrument, string name)
    {
        if (Pitch.Read(name) is { } tone)
            return [tone];
        if (instrument.IsDrum && name == "x")
            return [instrument.Lowest];
        if (_step < _chords.Count && _chords[_step].Find(name, instrument.Lowest) is { } tones)
            return tones;
        throw new FormatException($"{name} is neither a note, a tone of a chord nor an instrument.");
    }
}

internal sealed record ScoreNote(Instrument Instrument, float Frequency, int Step, float Volume)
{
    public int Steps { get; set; } = 1;
}
