/*
 * Shows a rabbit and a list of greetings that the user can add to. The component is itself the
 * source of the CellList, which asks it for the count, the heights and the rows, all answered from
 * _words. The button and the text field both lead to Say, which changes _words and reloads the
 * list.
 */
namespace Tesmira.Desktop.TestScenes;

/// <summary>A figure that can be turned and greeted: shows at one look that drawing, touching and typing work.</summary>
internal sealed class Greeting : Component, ICellSource
{
    private const float RowHeight = 40;

    [Authored]
    private readonly Rabbit _rabbit;

    [Authored]
    private readonly CellList _greetingList;

    [Authored]
    private readonly GreetingRow _row;

    [Authored]
    private readonly InputField _wordField;

    [Authored]
    private readonly Button _sayButton;

    /// <summary>
    /// The samples mix several scripts with emoji, some of them joined from several code points,
    /// such as the family, the flag and the hand with a skin tone.
    /// </summary>
    private readonly List<string> _words =
    [
        "こんにちは！ 今日もよろしくね 🐰",
        "Hello there! Turn me with your finger ✨",
        "おはようございます ☀️",
        "Good night, sleep well 🌙",
        "はじめまして、うさぎです 👋🏽",
        "Family picture: 👨‍👩‍👧‍👦 and a flag 🇯🇵",
        "ありがとう！また来てね 💙",
        "See you tomorrow, same time 🕗",
        "「配信」がはじまるよ。みんな集まれ〜 📣",
        "The quick brown fox jumps over the lazy dog 🦊",
        "长江 · 한국어 · ภาษาไทย",
        "おやすみなさい 😴",
    ];

    int ICellSource.Count => _words.Count;

    float ICellSource.SizeOf(int index) => RowHeight;

    Component ICellSource.CellFor(int index, CellList list)
    {
        // Filled at every call, so a row shows the words of its index whatever it held before.
        var row = list.Take(_row);
        row.Show(_words[index]);
        return row;
    }

    protected override void OnStart()
    {
        App.Graphics.LightDirection = Vector3.Normalize(new Vector3(0.35f, 0.75f, 1));
        // Must come before Reload, which needs a source to ask.
        _greetingList.Source = this;
        _greetingList.Reload();
        _sayButton.Clicked.Subscribe(_ => Say(_wordField.Text)).AddTo(this);
        _wordField.Submitted.Subscribe(Say).AddTo(this);
    }

    /// <summary>What was typed comes first in the list; the rabbit waves in any case.</summary>
    private void Say(string words)
    {
        _rabbit.Wave();
        if (string.IsNullOrWhiteSpace(words))
            return;
        _words.Insert(0, words);
        _wordField.Text = "";
        // The insertion has moved every index by one, so the rows must be asked for again.
        _greetingList.Reload();
    }
}
