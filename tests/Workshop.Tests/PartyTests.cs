namespace Tesmira.Workshop;

/// <summary>The journeys of three and more users: half of the work of all <see cref="MeetingTests"/>, so these have a process of their own too.</summary>
public sealed class PartyTests
{
    public static TheoryData<string> Journeys => SteppedJourney.Find(static lines => SteppedJourney.UsersOf(lines) > 2);

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public Task The_program_takes_the_journey(string journey) => SteppedJourney.MeetAsync(journey);
}
