/*
 * Names the motions that avatars can be told to play and picks among them at random. The constants
 * are gathered in lists for the female body, the male body and both together. Most random choices
 * pass a male and a female list to Draw, where For selects the list by type and
 * GetRandomAnimationName takes one entry. No choice is remembered here:
 * GetUniqueMarinaLeaveAnimationNameAtRandom avoids repeats only through the list that its caller
 * passes in.
 */
namespace Tesmira.Fishing;

/// <summary>The triggers of the avatars' motions, and random choices among those that suit a body.</summary>
public static class VodoAnimationName
{
    /// <summary>
    /// A value can differ from its constant's name in wording or case, as MarinaIdle and "AM_idle"
    /// do, so use the constants and don't build a value from a name.
    /// </summary>
    public const string Idle = "Idle";
    public const string MarinaIdle = "AM_idle";
    public const string BellwickIdle = "Bellwick_Idle";
    public const string BellwickIdleSmall = "Bellwick_Idle_Small";
    public const string AdmireLeft = "Admire_Left";
    public const string AdmireRight = "Admire_Right";
    public const string RaiseRod = "RaiseRod";
    public const string FishingRod = "FishingRod";
    public const string WindUpLoop = "WindUpLoop";
    public const string WindUpLoopBattle = "WindUpLoop_Battle";
    public const string WindUpLoopBattleBoss = "WindUpLoop_Battle_Boss";
    public const string PullCenter = "Pull_Center";
    public const string PullLeft = "Pull_Left";
    public const string PullRight = "Pull_Right";
    public const string CatchFish = "CatchFish";
    public const string CatchFishToLefthandUP = "CatchFish_to_LefthandUP";
    public const string RodBack = "RodBack";
    public const string Bow = "Bow";
    public const string Guts = "Guts";
    public const string CrapHand = "CrapHand";
    public const string Eieio = "Eieio";
    public const string Joy = "Joy";
    public const string ThrowLoop = "Throwloop";
    public const string ThrowLoopCatch = "Throwloop_Catch";
    public const string RodChange = "RodChange";
    public const string FishUpFast = "FishUp_Fast";
    public const string FishingRodFast = "FishingRod_Fast";
    public const string PowerUp = "CF_PowerUP_N01";
    public const string PowerMax = "CF_PowerMAX_N01";

    public const string IdleF = "Idle_F";
    public const string HappyF = "CF_Happy_F01";
    public const string HappyF2 = "CF_Happy_F02";
    public const string LaughF = "female_laugh";
    public const string CryF = "female_cry";
    public const string AngryF = "female_angry";
    public const string FrustrationF = "female_frustration";
    public const string AppearanceF01 = "AM_Appearance_F01";
    public const string AppearanceF01Loop = "AM_Appearance_Loop_F01";
    public const string AppearanceF02 = "AM_Appearance_F02";
    public const string AppearanceF02Loop = "AM_Appearance_Loop_F02";
    public const string AppearanceF03 = "AM_Appearance_F03";
    public const string AppearanceF03Loop = "AM_Appearance_Loop_F03";

    // The female body has no fourth appearance of its own, so the second plays again.
    public const string AppearanceF04 = "AM_Appearance_F02";
    /// <summary>
    /// Unlike the appearance above, the loop has a value of its own.
    /// </summary>
    public const string AppearanceF04Loop = "AM_Appearance_Loop_F04";
    public const string GreetingF01 = "AM_Greeting_F01";
    public const string GreetingF02 = "AM_Greeting_F02";
    public const string LeaveF01 = "AM_Leave_F01";
    public const string LeaveF02 = "AM_Leave_F02";
    public const string LeaveF03 = "AM_Leave_F03";
    public const string LeaveF04 = "AM_Leave_F04";
    public const string IdleF01 = "AM_Idle_F01";
    public const string IdleF02 = "AM_Idle_F02";
    public const string IdleF03 = "AM_Idle_F03";

    public const string IdleM = "Idle_M";
    public const string HappyM = "CF_Happy_M01";
    public const string HappyM2 = "CF_Happy_M02";
    public const string LaughM = "male_laugh";
    public const string CryM = "male_cry";
    public const string AngryM = "male_angry";
    public const string FrustrationM = "male_frustration";
    public const string AppearanceM01 = "AM_Appearance_M01";
    public const string AppearanceM01Loop = "AM_Appearance_Loop_M01";
    public const string AppearanceM02 = "AM_Appearance_M02";
    public const string AppearanceM02Loop = "AM_Appearance_Loop_M02";
    public const string AppearanceM03 = "AM_Appearance_M03";
    public const string AppearanceM03Loop = "AM_Appearance_Loop_M03";
    public const string AppearanceM04 = "AM_Appearance_M04";
    public const string AppearanceM04Loop = "AM_Appearance_Loop_M04";
    public const string GreetingM01 = "AM_Greeting_M01";
    public const string GreetingM02 = "AM_Greeting_M02";
    public const string LeaveM01 = "AM_Leave_M01";
    public const string LeaveM02 = "AM_Leave_M02";
    public const string LeaveM03 = "AM_Leave_M03";
    public const string LeaveM04 = "AM_Leave_M04";
    public const string IdleM01 = "AM_Idle_M01";
    public const string IdleM02 = "AM_Idle_M02";

    public const string Cheer01 = "EM_cheer01_N";
    public const string Clap01 = "EM_clap01_N";
    public const string Happy01 = "EM_happy01_N";
    public const string LookOut01 = "EM_lookout01_N";
    public const string Upset01 = "EM_upset01_N";
    public const string HulaDance01 = "EM_huladance01_N";
    public const string AwaDance01 = "EM_awadance01_N";
    public const string Pray01 = "EM_pray01_N";
    public const string WaveHands01 = "EM_wavehands01_N";
    public const string Beckon01 = "EM_beckon01_N";

    /// <summary>
    /// The fourth entry has the same value as the second, so an even draw gives "AM_Appearance_F02"
    /// in two cases out of four, and the other two in one each.
    /// </summary>
    public static readonly IReadOnlyList<string> AppearancesF = [AppearanceF01, AppearanceF02, AppearanceF03, AppearanceF04];
    public static readonly IReadOnlyList<string> AppearancesM = [AppearanceM01, AppearanceM02, AppearanceM03, AppearanceM04];
    /// <summary>
    /// Static fields are initialized from top to bottom. A joined list must stay below the lists it
    /// is made of, which would otherwise still be null here and make the class fail to load.
    /// </summary>
    public static readonly IReadOnlyList<string> Appearances = [.. AppearancesF, .. AppearancesM];
    /// <summary>
    /// Has the same order as AppearancesF, so one index fits both: index 2 is the third appearance
    /// and its loop. Keep the two in step when adding a motion.
    /// </summary>
    public static readonly IReadOnlyList<string> AppearanceLoopsF = [AppearanceF01Loop, AppearanceF02Loop, AppearanceF03Loop, AppearanceF04Loop];
    public static readonly IReadOnlyList<string> AppearanceLoopsM = [AppearanceM01Loop, AppearanceM02Loop, AppearanceM03Loop, AppearanceM04Loop];
    /// <summary>
    /// The joined lists match by index too: with four female entries first, index 5 is the second
    /// male one in both.
    /// </summary>
    public static readonly IReadOnlyList<string> AppearanceLoops = [.. AppearanceLoopsF, .. AppearanceLoopsM];
    public static readonly IReadOnlyList<string> GreetingsF = [GreetingF01, GreetingF02];
    public static readonly IReadOnlyList<string> GreetingsM = [GreetingM01, GreetingM02];
    public static readonly IReadOnlyList<string> Greetings = [.. GreetingsF, .. GreetingsM];
    public static readonly IReadOnlyList<string> LeavesF = [LeaveF01, LeaveF02, LeaveF03, LeaveF04];
    public static readonly IReadOnlyList<string> LeavesM = [LeaveM01, LeaveM02, LeaveM03, LeaveM04];
    public static readonly IReadOnlyList<string> Leaves = [.. LeavesF, .. LeavesM];
    /// <summary>
    /// The female list has three motions and the male one two. That is allowed, because the index
    /// is drawn only after a list has been selected.
    /// </summary>
    public static readonly IReadOnlyList<string> MarinaIdleF = [IdleF01, IdleF02, IdleF03];
    public static readonly IReadOnlyList<string> MarinaIdleM = [IdleM01, IdleM02];
    /// <summary>
    /// Holds motions of both bodies, twelve in all: four greetings and eight others. A draw from it
    /// takes no account of the avatar's type.
    /// </summary>
    public static readonly IReadOnlyList<string> GameStartGreetings =
    [
        .. Greetings,
        LaughF,
        LaughM,
        AngryF,
        AngryM,
        HappyF,
        HappyF2,
        HappyM,
        HappyM2,
    ];

    public enum AvatarAnimationType
    {
        /// <summary>
        /// The value 0, so a type that was never set is treated as Ignore.
        /// </summary>
        Ignore,
        TypeM,
        TypeF,
    }

    /// <summary>
    /// Relies on Range leaving out its upper bound: four names give an index from 0 to 3. The list
    /// must not be empty, as no index would fit.
    /// </summary>
    public static string GetRandomAnimationName(IReadOnlyList<string> names) => names[App.Random.Range(0, names.Count)];

    public static string GetRandomMarinaGreetingAnimation(AvatarAnimationType type) => Draw(type, GreetingsM, GreetingsF);

    public static string GetRandomMarinaAppearanceAnimation(AvatarAnimationType type) => Draw(type, AppearancesM, AppearancesF);

    public static string GetRandomMarinaIdleAnimation(AvatarAnimationType type) => Draw(type, MarinaIdleM, MarinaIdleF);

    public static string GetRandomLeaveAnimation(AvatarAnimationType type) => Draw(type, LeavesM, LeavesF);

    public static string GetRandomHappyAnimation(AvatarAnimationType type) => Draw(type, [HappyM, HappyM2], [HappyF, HappyF2]);

    /// <summary>
    /// Nothing is drawn here. Ignore gets the idle motion that belongs to neither body, where the
    /// random methods would choose one of the two.
    /// </summary>
    public static string GetMarinaDefaultIdleAnimation(AvatarAnimationType type) => For(type, IdleM, IdleF, MarinaIdle);

    /// <summary>
    /// For Ignore the choice is between one female and one male motion, so HappyF2 and HappyM2
    /// can't come up. The type argument is written out because collection expressions alone give
    /// the compiler nothing to infer it from.
    /// </summary>
    public static string GetRandomRodResultAnimation(bool isCatch, AvatarAnimationType type) =>
        GetRandomAnimationName(
            isCatch
                ? For<string[]>(type, [HappyM, HappyM2], [HappyF, HappyF2], [HappyF, HappyM])
                : For<string[]>(type, [CryM, AngryM], [AngryF, CryF], [AngryF, CryM])
        );

    /// <summary>Picks a motion that isn't in the list yet, if there is one left, and adds it.</summary>
    public static string GetUniqueMarinaLeaveAnimationNameAtRandom(AvatarAnimationType type, List<string> chosen)
    {
        // Ignore draws from the leave motions of both bodies, eight in all.
        var all = For(type, LeavesM, LeavesF, Leaves);
        // If a male avatar finds LeaveM01, LeaveM02 and LeaveM03 already chosen, only LeaveM04 is
        // left. Once all four are taken, the draw is from the full list again and a motion
        // repeats.
        var name = GetRandomAnimationName(all.Except(chosen).ToList() is { Count: > 0 } unused ? unused : all);
        // Changes the caller's list, so pass the same one for each avatar whose motion should
        // differ.
        chosen.Add(name);
        return name;
    }

    /// <summary>
    /// For Ignore the body is drawn first and then the motion. With the harbour idles each male
    /// motion has a chance of 1 in 4 and each female one 1 in 6. The first draw is an argument, so
    /// it is made even when the type already decides.
    /// </summary>
    private static string Draw(AvatarAnimationType type, IReadOnlyList<string> male, IReadOnlyList<string> female) =>
        GetRandomAnimationName(For(type, male, female, App.Random.Range(0, 2) == 0 ? male : female));

    /// <summary>
    /// Values outside the enum end up with the last choice as well, just like Ignore.
    /// </summary>
    private static T For<T>(AvatarAnimationType type, T male, T female, T other) =>
        type switch
        {
            AvatarAnimationType.TypeM => male,
            AvatarAnimationType.TypeF => female,
            _ => other,
        };
}
